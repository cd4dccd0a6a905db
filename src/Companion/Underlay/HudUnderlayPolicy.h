#pragma once

#include "Companion/Underlay/HudCmuxUnderlayPolicy.h"
#include "Companion/Underlay/HudUnderlayContext.h"
#include "Platform/Facilities/Windows.h"

/// Which window lies beneath the companion, and which session runs in it.
namespace HudUnderlayPolicy {

/// `windows` begins with the front one; `point` is in Qt's coordinates.
std::optional<DesktopWindow> pickHitWindow(QPointF point, const QList<DesktopWindow> &windows, int ownPid);

struct Session
{
    QString id;
    QString projectName;
    QString cwd = {};
    bool runsInWindow = false;
    QString tty = {};
};

struct Match
{
    QString id;
    QString projectName;
    int score = 0;
};

/// The session that fits the window best; the first of several that fit equally.
std::optional<Match> matchSession(const HudUnderlayContext &context, const QList<Session> &sessions,
                                  const std::optional<HudCmuxUnderlayPolicy::FocusedWorkspace> &cmuxFocus = {});

} // namespace HudUnderlayPolicy
