#pragma once

#include <QStringView>

#include <chrono>

/// The summary of the live sessions that a turn begins with. There are no turns yet, so none is built.
namespace HotBriefStandIn {

inline void markDirty() {}
/// Unless it is clean and younger than that.
inline void refreshIfStale(std::chrono::seconds /*maxAge*/, QStringView /*reason*/) {}

} // namespace HotBriefStandIn
