#pragma once

#include "Platform/Facilities/Terminals.h"
#include "Sessions/AgentSession.h"

namespace SessionVoiceControl {

/// Whether this is a command-line agent without a process, as it lives no longer than that.
bool hasEnded(const AgentSession &card);
/// The sessions that an order with this query may be for, best first; ended ones only if there are no others.
QList<AgentSession> addressees(const QString &query, const QList<AgentSession> &sessions);

/// How far an order to a session came.
struct Delivery
{
    TerminalDelivery::Outcome outcome = TerminalDelivery::NotSent;
    QString line; ///< what is known of it, for brains
    QString news = {}; ///< what is known of it, for the user
    bool isSeen = true; ///< the agent was seen to have the order; else it was only typed

    bool isSent() const { return outcome == TerminalDelivery::Sent; }
    /// Such an order must not be sent again unasked, though nobody may have seen it arrive.
    bool mayHaveArrived() const { return isSent() || outcome == TerminalDelivery::Unconfirmed; }
};

/// Shows the session's window, unless that is minimised or on another workspace, and types the text as it stands,
/// then Return. For the `mark` in it see `OrderReceipt`.
[[nodiscard]] QCoro::Task<Delivery> continueInPlace(AgentSession target, QString text, QString mark,
                                                    std::stop_token stop = {});

/// What stands in the way of an order by now: a dialog, a menu or a draft. None if nothing does, or if the agent only
/// needs a moment. Shows the agent's window if something does.
[[nodiscard]] QCoro::Task<std::optional<Delivery>> obstacleTo(AgentSession target);

/// Whether nothing is known to stand at its prompt. Leaves its window where it is.
[[nodiscard]] QCoro::Task<bool> hasFreePrompt(AgentSession agent);

/// Waits for an agent that was just opened to take an order, at most for as long as a start may last.
[[nodiscard]] QCoro::Task<> awaitPrompt(AgentSession agent, std::stop_token stop);

} // namespace SessionVoiceControl
