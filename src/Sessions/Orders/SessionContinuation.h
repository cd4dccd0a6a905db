#pragma once

#include "Sessions/AgentSession.h"

#include <QCoroTask>

#include <functional>
#include <stop_token>

namespace SessionVoiceControl {

/// A command-line agent without a process.
bool hasEnded(const AgentSession &card);
/// The sessions that an order with this query may be for, best first; ended ones only if there are no others.
QList<AgentSession> addressees(const QString &query, const QList<AgentSession> &sessions);

/// Brings the one session that the query means to the front, and types the message and Return into it.
/// The answer begins "Typed into live " if the agent has taken both. Between the two, `onFront` is called.
[[nodiscard]] QCoro::Task<QString> continueInPlace(QString query, QString message, QList<AgentSession> sessions,
                                                   std::stop_token stop = {}, std::function<void()> onFront = {});
bool wasTyped(const QString &pasteResult);
/// Its window may have come to the front all the same.
bool gotNothing(const QString &pasteResult);
/// Also if nobody saw it arrive: it must not be sent again unasked.
bool mayHaveArrived(const QString &pasteResult);

struct SidecarContinuation
{
    QString task;
    QString label;
    QString cwd;
};
/// None unless the query means one folder.
std::optional<SidecarContinuation> sidecarContinuationTask(const QString &query, const QString &message,
                                                           const QList<AgentSession> &sessions);
/// Why an order can go to no session.
QString continuationMatchError(const QString &query, const QString &message, const QList<AgentSession> &sessions);

} // namespace SessionVoiceControl
