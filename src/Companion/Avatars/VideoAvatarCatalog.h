#pragma once

#include "Island/AgentStatus.h"
#include "Platform/Cases.h"

#include <QImage>
#include <QUrl>

namespace VideoAvatarPhases {
Q_NAMESPACE

/// Each phase has a clip of its name.
enum class VideoAvatarPhase { Standby, Thinking, Speaking };
Q_ENUM_NS(VideoAvatarPhase)
CASES(VideoAvatarPhase, {Standby, u"standby"}, {Thinking, u"thinking"}, {Speaking, u"speaking"})

} // namespace VideoAvatarPhases

using VideoAvatarPhases::VideoAvatarPhase;

/// Finds the clips of the video avatar, the user's own before the built-in ones.
namespace VideoAvatarCatalog {

VideoAvatarPhase phaseOf(AgentStatus status);

/// The folders with clips, the best one first. The functions that take them read the disk, and may run on any thread.
QStringList searchPaths();
std::optional<QUrl> url(VideoAvatarPhase phase, const QStringList &folders = searchPaths());
/// The phase's clip, or the one that stands in for it.
std::optional<QUrl> loop(VideoAvatarPhase phase, const QStringList &folders = searchPaths());
bool isAvailable();
/// A null image if there is none.
QImage fallbackStill(const QStringList &folders);

} // namespace VideoAvatarCatalog
