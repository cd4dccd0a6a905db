#pragma once

#include "Agent/Approval/PendingInvocation.h"
#include "Agent/Tools/ToolArguments.h"
#include "Agent/Tools/ToolHost.h"
#include "Channels/ChatTurnOrigin.h"
#include "Tools/BrainTool.h"

#include <span>
#include <stop_token>
#include <variant>

/// What each tool does. Only `RivuderoToolLoop::execute` comes here, after the gate.
namespace ToolTable {

struct Use
{
    QString tool; ///< also by another name of it
    ToolArguments args;
    RivuderoToolLoop::Host host;
    QString workspace;
    std::stop_token stop;
    ChatTurnOrigin origin = ChatTurnOrigin::Unknown;
    std::optional<PendingInvocation> approved = {}; ///< what the user has just said yes to
    CallTarget target = {}; ///< as the row has found it
};

/// What a tool has read is told as it is; of anything else, how it ended.
using Reading = QCoro::Task<QString>;
using Action = QCoro::Task<MacActionResult>;
using Order = QCoro::Task<OrderResult>;
/// Fails if the tool could not do it, whatever the user says. Changes nothing.
using Aim = QCoro::Task<::Result<CallTarget, OrderResult>>;

struct Row
{
    enum Keys {
        Untouched,
        StayWithUser, ///< another window comes to the front, but a user who has begun to write keeps the keyboard
        Kept, ///< a window shows what the answer tells, and the user writes on where he was
        Borrowed, ///< it clicks and types in other programs, which may need them
    };

    QStringView tool;
    std::variant<Reading (*)(const Use &), Action (*)(const Use &), Order (*)(const Use &)> run;
    Keys keys = Untouched;
    Aim (*aim)(const Use &) = nullptr; ///< for what a card, or the tool, must know before it runs
};
using Rows = std::span<const Row>;

Aim aimed(::Result<CallTarget, OrderResult> target);
Action ended(MacActionResult result);
Action failed(const QString &tool, const QString &reason);

// One file has the rows of a family, with the code behind them.
Rows sessionRows();
Rows scheduleRows();
Rows workspaceRows();
Rows organizerRows();
Rows mailRows();
Rows openingRows();
Rows screenRows();
Rows connectorRows();

struct Result
{
    QString text; ///< for the brain
    QString lastWord = {}; ///< for the user, if the brain need add nothing
    QString change = {}; ///< what is different now, in one line
    QString look = {}; ///< at which file or folder, in one line
    QString made = {}; ///< the path of the file or folder that was written
    int exitCode = 0; ///< of a command that ran to its end
    QString ran = {}; ///< the command that the user has allowed, and how it ended
    QString failure = {}; ///< what could not be changed, and why: then there is no `change`
    std::optional<PendingInvocation> held = {}; ///< nothing was done: it needs the user's yes to this
    std::optional<PendingInvocation> filledIn = {}; ///< the field that was filled in by the user's yes
    bool lacksTarget = false; ///< nothing was done: what it is to act on isn't there, or not yet
};

/// With what the tool has changed, or could not. `problem` is the reason in words for the user.
Result resultOf(const BrainTool &tool, const MacActionResult &result, const QString &problem = {});

/// Before the gate.
[[nodiscard]] QCoro::Task<::Result<CallTarget, Result>> aim(Use use);
[[nodiscard]] QCoro::Task<Result> run(Use use);

} // namespace ToolTable
