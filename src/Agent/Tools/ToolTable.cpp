#include "Agent/Tools/ToolTable.h"

#include "Desktop/Control/ControlAim.h"
#include "Desktop/Control/FieldEntry.h"
#include "Platform/Background.h"
#include "Platform/KeyFocus.h"
#include "Platform/Text.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;
using namespace ToolTable;

constexpr qsizetype longestChange = 240;

static const Row *rowOf(const BrainTool &tool)
{
    for (const Rows rows : {sessionRows(), scheduleRows(), workspaceRows(), organizerRows(), mailRows(), openingRows(),
                            screenRows(), connectorRows()}) {
        for (const Row &row : rows) {
            if (tool.name == row.tool)
                return &row;
        }
    }
    return nullptr;
}

Aim ToolTable::aimed(::Result<CallTarget, OrderResult> target)
{
    co_return target;
}

Action ToolTable::ended(MacActionResult result)
{
    co_return result;
}

Action ToolTable::failed(const QString &tool, const QString &reason)
{
    return ended(MacActionResult::failed(tool, reason));
}

ToolTable::Result ToolTable::resultOf(const BrainTool &tool, const MacActionResult &result, const QString &problem)
{
    using enum MacActionResult::Status;
    const QString detail = problem.isEmpty() ? result.detail : problem;
    const QString window = result.evidence.value(u"window"_s); // the brain's next question may be about it, too
    const QString line = Text::clippedLine(
        u"%1: %2"_s.arg(tool.phrase, detail.section(u'\n', 0, 0)) + (window.isEmpty() ? window : u" in “%1”"_s.arg(window)),
        longestChange);
    const bool changes = !tool.onlyReads || result.isChange || !result.made.isEmpty();
    // What was typed or pressed without an effect that could be seen: a form must not be sent off after that.
    const bool isVain = result.status == Partial && tool.inWindow != BrainTool::InWindow::Nothing;
    const bool isDone = result.status == Ok || (result.status == Partial && !isVain);
    const bool hasFailed = result.status == Blocked || result.status == Failed || isVain;
    return {.text = result.toolLine(),
            .change = changes && isDone ? line : QString(),
            .look = tool.atPath == BrainTool::AtPath::Looks && isDone ? line : QString(),
            .made = result.made,
            .exitCode = result.exitCode,
            .failure = changes && hasFailed ? line : QString()};
}

static QCoro::Task<ToolTable::Result> told(const BrainTool * /*tool*/, Reading reading)
{
    co_return {co_await reading};
}

static QCoro::Task<ToolTable::Result> told(const BrainTool *tool, Action action)
{
    MacActionResult result = co_await action;
    if (!result.made.isEmpty()) {
        const bool isThere = co_await Background::ResultOf([path = result.made] { return QFileInfo::exists(path); });
        if (!isThere)
            result = MacActionResult::failed(
                result.action, u"path still missing on disk after %1: %2"_s.arg(result.action, result.made));
    }
    co_return resultOf(*tool, result);
}

static QCoro::Task<ToolTable::Result> told(const BrainTool *tool, Order order)
{
    const OrderResult result = co_await order;
    ToolTable::Result told = resultOf(*tool, result.action, result.problem);
    // Nobody was seen to get the order, or it is unclear who should.
    if (result.action.status == MacActionResult::Status::Partial)
        told.failure = std::exchange(told.change, {});
    if (!result.narration.isEmpty())
        told.text += u'\n' + result.narration;
    told.lastWord = result.lastWord;
    co_return told;
}

static Order refusedWith(OrderResult problem)
{
    co_return problem;
}

QCoro::Task<::Result<CallTarget, ToolTable::Result>> ToolTable::aim(Use use)
{
    const BrainTool *tool = BrainTools::find(use.tool);
    const Row *row = tool ? rowOf(*tool) : nullptr;
    if (!row || !row->aim)
        co_return CallTarget();
    const auto target = co_await row->aim(use);
    if (!target)
        co_return co_await told(tool, refusedWith(target.error()));
    co_return *target;
}

static QCoro::Task<ToolTable::Result> withCommand(QCoro::Task<ToolTable::Result> running, QString line,
                                                  std::stop_token stop)
{
    ToolTable::Result result = co_await running;
    const QString first = line.section(u'\n', 0, 0); // of a script, the rest would fill the chat
    line = Text::clippedLine(first == line ? line : first + u" …"_s, longestChange);
    result.ran = (result.change.isEmpty() && !result.exitCode ? u"Failed: `%1`"_s : u"Ran `%1`"_s).arg(line);
    if (result.exitCode)
        result.ran += u" (exit code %1)"_s.arg(result.exitCode);
    if (result.change.isEmpty() && stop.stop_requested())
        result.change = u"perhaps a part of `%1`"_s.arg(line);
    co_return result;
}

static QCoro::Task<ToolTable::Result> answer(const BrainTool &tool, const Row &row, const Use &use)
{
    auto running = std::visit([&](auto run) { return told(&tool, run(use)); }, row.run);
    const auto &command = use.target.command;
    if (!command || !command->needsYes)
        return running;
    ControlAim::noteOtherSelection(); // it may press keys that select more than one
    return withCommand(std::move(running), command->line, use.stop);
}

QCoro::Task<ToolTable::Result> ToolTable::run(Use use)
{
    const BrainTool *tool = BrainTools::find(use.tool);
    const Row *row = tool ? rowOf(*tool) : nullptr;
    if (!row) {
        const MacActionResult refusal = co_await use.host.sidecarTool(use.tool, use.args.values, std::nullopt);
        co_return {refusal.toolLine()};
    }
    if (row->keys == Row::Untouched)
        co_return co_await answer(*tool, *row, use);

    KeyFocus &focus = KeyFocus::shared();
    co_await focus.pauseInTyping(use.stop);
    if (row->keys == Row::StayWithUser && focus.hasGoneOn()) {
        co_await focus.pauseInTyping(use.stop, KeyFocus::longPause); // it may be a tab of the window that he writes in
        co_await FieldEntry::untilUsersCellEnds(use.stop);
    }
    if (use.stop.stop_requested())
        co_return {};
    if (row->keys != Row::Borrowed) {
        using enum KeyFocus::Opening;
        focus.beforeOpening(row->keys == Row::Kept ? ByItself : ForRequest);
        ToolTable::Result result = co_await answer(*tool, *row, use);
        if (row->keys == Row::StayWithUser && focus.hasGoneOn())
            result.text +=
                "\nNOTE: the user has gone on in his own window, which may cover what was opened, or show it "
                "now. Don't say that it is in front."_L1;
        co_return result;
    }
    focus.noteUser();
    const ToolTable::Result result = co_await answer(*tool, *row, use);
    focus.returnToUser();
    co_return result;
}
