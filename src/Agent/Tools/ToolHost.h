#pragma once

#include "Agent/Approval/PendingInvocation.h"
#include "Language/TurnAnswer.h"
#include "Platform/Result.h"
#include "Sessions/Orders/OrderResult.h"
#include "Sessions/Orders/PreparedOrder.h"

#include <QCoroTask>
#include <QJsonObject>

#include <functional>
#include <optional>

namespace RivuderoToolLoop {

/// What came of a card. `Waits`: another request has asked for the same, and has no answer yet.
enum class Consent { Yes, No, Waits, None };

/// All that the tools of one turn can ask of the application. Every member is called on the main thread, so whatever
/// touches a disk or another program is a task. Those behind `sessionWorkspace` and the two before it may be left
/// empty.
struct Host
{
    using Answer = QCoro::Task<QString>;
    using Action = QCoro::Task<MacActionResult>;
    using Order = QCoro::Task<OrderResult>;
    using OptionalText = std::optional<QString>;

    enum class ToolPhase { Start, End, Denied };
    /// The realtime model is offered fewer tools, and has none of its own for work on files.
    enum class Caller { Turn, Realtime };

    std::function<Answer()> notchContext;
    std::function<Answer()> turnContext; ///< the part of it that every question may be about
    std::function<Answer(OptionalText query)> sessionUpdates;
    std::function<Answer(OptionalText query, int limit)> sessionHistory;
    std::function<Answer(int daysAgo, int days)> dayRecap;
    /// An order takes two steps, with its card between them. If nobody would get it, the first one fails with the tool's
    /// result.
    std::function<QCoro::Task<Result<PreparedOrder, OrderResult>>(QString query, QString message, QString mode)>
        prepareOrder;
    std::function<Order(PreparedOrder order)> sendOrder;
    std::function<Order(QString task)> dispatchTask;
    /// Gets every tool that nobody else answers.
    std::function<Action(QString tool, QJsonObject args, OptionalText cwd)> sidecarTool;
    std::function<Action(OptionalText path)> desktopOverview;
    std::function<Action(QString path)> createFolder;
    std::function<Answer()> listOpenWindows;
    std::function<Action(QString name)> openApp;
    std::function<Action(OptionalText path)> revealInFinder;
    std::function<Action(OptionalText cwd, OptionalText command)> openTerminal;
    std::function<Action(OptionalText layout, OptionalText scope, std::optional<bool> detachTabs)> arrangeTerminals;
    std::function<Action(OptionalText layout)> organizeSessions;
    std::function<MacActionResult(OptionalText ttsProfile, OptionalText ttsEndpoint, OptionalText voiceBackend,
                                  OptionalText voiceRef)>
        configureZuveZurez;
    std::function<void(const QString &status)> onStatus;
    std::function<void(const QString &tool, ToolPhase phase)> onTool;
    /// Where relative paths begin; empty for the Desktop.
    std::function<QString()> sessionWorkspace;
    /// Asks the user about calls that belong together. Meanwhile the answer so far stands in the chat, which is free
    /// for other questions. After `None` the turn is over. Without this, the brain is told at once that they wait.
    std::function<QCoro::Task<Consent>(QList<PendingInvocation> calls, TurnAnswer soFar)> confirm = {};
    std::function<QList<PendingInvocation>()> waitingCalls = {}; ///< for the user's yes, from this turn or another
    /// Waits until the turn has the chat again.
    std::function<QCoro::Task<>()> untilShown = {};
    Caller caller = Caller::Turn;
};

} // namespace RivuderoToolLoop
