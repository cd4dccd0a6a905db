#pragma once

#include "Platform/Facilities/Terminals.h"
#include "Sessions/AgentSession.h"

namespace SessionVoiceControl {

/// A command-line agent without a process.
bool hasEnded(const AgentSession &card);
/// The sessions that an order with this query may be for, best first; ended ones only if there are no others.
QList<AgentSession> addressees(const QString &query, const QList<AgentSession> &sessions);

enum class SentAs {
    Request, ///< never one of the agent's commands ("/clear") or a line for its shell ("!rm")
    Command, ///< as it stands, see `AgentCommand`
};

/// How far an order to a session came.
struct Delivery
{
    TerminalDelivery::Outcome outcome = TerminalDelivery::NotSent;
    QString line; ///< what is known of it, for brains
    QString news = {}; ///< the same for the user
    QString remark = {}; ///< a sentence behind "Sent that"
    QString mark = {}; ///< of the order, see `OrderReceipt`

    bool isSent() const { return outcome == TerminalDelivery::Sent; }
    /// Also if nobody saw it arrive: it must not be sent again unasked.
    bool mayHaveArrived() const { return isSent() || outcome == TerminalDelivery::Unconfirmed; }
};

/// Brings the session to the front, unless it is minimised or on another workspace, and types the message and Return into
/// it. Between the two, `onFront` is called with its window, if that is known.
[[nodiscard]] QCoro::Task<Delivery> continueInPlace(AgentSession target, QString message,
                                                    SentAs sentAs = SentAs::Request, std::stop_token stop = {},
                                                    std::function<void(WindowId)> onFront = {});

/// What stands in the way of an order by now, without touching its window: a dialog, a menu or a draft. None if nothing does,
/// or if it only needs a moment.
[[nodiscard]] QCoro::Task<std::optional<Delivery>> obstacleTo(AgentSession target);

/// Until an agent that was just opened takes an order, or for as long as that may last.
[[nodiscard]] QCoro::Task<> awaitPrompt(AgentSession agent, std::stop_token stop);

struct SidecarContinuation
{
    QString task;
    QString label;
    QString cwd;
};
SidecarContinuation sidecarContinuationTask(const AgentSession &target, const QString &message);

} // namespace SessionVoiceControl
