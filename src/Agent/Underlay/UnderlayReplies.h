#pragma once

#include "Agent/Loop/TurnScope.h"

#include <QCoroTask>

// Stand-in: answers about the window beneath the companion come with the companion, and so do their checks.

namespace RivuderoToolLoop {

inline QCoro::Task<QString> browserUnderlayReply(QString /*userMessage*/, TurnScope)
{
    co_return QStringLiteral("I can't read the page beneath the companion yet.");
}

inline QCoro::Task<QString> sessionUnderlayReply(QString /*userMessage*/, TurnScope)
{
    co_return QStringLiteral("I can't read the session beneath the companion yet.");
}

} // namespace RivuderoToolLoop

namespace HudBrowserGrounding {

/// Replaces a reply that the evidence in the message does not bear out.
inline QString enforceHonesty(const QString &reply, const QString & /*userMessage*/)
{
    return reply;
}

} // namespace HudBrowserGrounding
