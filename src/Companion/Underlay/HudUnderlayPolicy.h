#pragma once

#include "Companion/Underlay/HudCmuxUnderlayPolicy.h"
#include "Companion/Underlay/HudUnderlayContext.h"
#include "Platform/Facilities/Windows.h"

/// Which window lies beneath the companion, and which session runs in it.
namespace HudUnderlayPolicy {

/// `windows` has the front one first; `point` is counted as Qt counts.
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

/// Of equals, the first.
std::optional<Match> matchSession(const HudUnderlayContext &context, const QList<Session> &sessions,
                                  const std::optional<HudCmuxUnderlayPolicy::FocusedWorkspace> &cmuxFocus = {});

} // namespace HudUnderlayPolicy
