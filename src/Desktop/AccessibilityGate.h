#pragma once

#include <QString>

/// Whether this process may read and steer other applications.
namespace AccessibilityGate {

bool isTrusted();
QString statusLine();
/// The copy of the program that must be trusted: identifier and path.
QString appIdentity();

} // namespace AccessibilityGate
