#pragma once

/// What a screen reader hears of a `PlainButton`. Qt 6.4 calls each one a push button, whatever its `Accessible.role`,
/// and a disabled one usable.
namespace AccessibleButton {

/// Takes effect for all buttons from now on.
void install();

} // namespace AccessibleButton
