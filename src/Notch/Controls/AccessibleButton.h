#pragma once

/// What a screen reader hears of a `PlainButton`. Qt 6.4 makes a push button of each, whatever its `Accessible.role`,
/// and calls a disabled one usable.
namespace AccessibleButton {

/// From now on, for all of them.
void install();

} // namespace AccessibleButton
