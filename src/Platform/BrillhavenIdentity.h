/*
 * Holds the application's identifier and declares the function for its version.
 */
#pragma once

#include <QString>

namespace BrillhavenIdentity {

inline const QString bundleID = QStringLiteral("com.corvanel.brillhaven");

const char *version();

} // namespace BrillhavenIdentity
