#pragma once

#include <QString>

#include <chrono>

enum class ScanScope {
    Live, ///< what goes on now
    Lookup, ///< what the user may want to go back to
};

namespace ScanScopes {

constexpr QStringView word(ScanScope scope)
{
    return scope == ScanScope::Live ? QStringView(u"live") : QStringView(u"lookup");
}

constexpr std::chrono::seconds maxAge(ScanScope scope)
{
    return scope == ScanScope::Live ? std::chrono::minutes(20) : std::chrono::days(14);
}

constexpr qsizetype cardCap(ScanScope scope)
{
    return scope == ScanScope::Live ? 32 : 60;
}

} // namespace ScanScopes
