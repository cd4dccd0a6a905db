#pragma once

#include <QString>

namespace BrillhavenIdentity {

inline const QString bundleID = QStringLiteral("com.corvanel.brillhaven");

const char *version();

inline bool isCanonicalBundleID(const QString &identifier)
{
    return identifier.trimmed() == bundleID;
}

} // namespace BrillhavenIdentity
