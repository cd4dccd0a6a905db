#pragma once

#include "Platform/Facilities/Terminals.h"
#include "Sessions/AgentSession.h"

namespace SessionVoiceControl {

/// A command-line agent without a process.
bool hasEnded(const AgentSession &card);
/// The sessions that an order with this query may be for, best first; ended ones only if there are no others.
QList<AgentSession> addressees(const QString &query, const QList<AgentSession> &sessions);

/// How far an order to a session came.
struct Delivery
{
    TerminalDelivery::Outcome outcome = TerminalDelivery::NotSent;
    QString line; ///< what is known of it, for brains
    QString news = {}; ///< the same for the user
    QString remark = {}; ///< a sentence behind "Sent that"
    bool isSeen = true; ///< in the agent's own files; else it was only typed

    bool isSent() const { return outcome == TerminalDelivery::Sent; }
    /// Also if nobody saw it arrive: it must not be sent again unasked.
    bool mayHaveArrived() const { return isSent() || outcome == TerminalDelivery::Unconfirmed; }
};

/// Shows the session's window, unless that is minimised or on another workspace, and types the text and Return into it, as it
/// stands. Without a `mark` in the text it is one of the agent's own commands; see `OrderReceipt`.
[[nodiscard]] QCoro::Task<Delivery> continueInPlace(AgentSession target, QString text, QString mark,
                                                    std::stop_token stop = {});

/// What stands in the way of an order by now, without touching its window: a dialog, a menu or a draft. None if nothing does,
/// or if it only needs a moment.
[[nodiscard]] QCoro::Task<std::optional<Delivery>> obstacleTo(AgentSession target);

/// Until an agent that was just opened takes an order, or for as long as that may last.
[[nodiscard]] QCoro::Task<> awaitPrompt(AgentSession agent, std::stop_token stop);

} // namespace SessionVoiceControl
