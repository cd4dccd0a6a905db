#include "Agent/Approval/AskBeforeStarting.h"
#include "Agent/Tools/ToolTable.h"
#include "Safety/SidecarPolicy.h"

using namespace Qt::StringLiterals;
using namespace ToolTable;
using Caller = RivuderoToolLoop::Host::Caller;

constexpr int historyLength = 40;

static Order refused(QString tool, QString reason)
{
    co_return {MacActionResult::failed(tool, reason)};
}

static Reading sessionUpdates(const Use &use)
{
    return use.host.sessionUpdates(use.args.trimmedText(u"query"));
}

static Reading sessionHistory(const Use &use)
{
    return use.host.sessionHistory(use.args.trimmedText(u"query"), use.args.intArg(u"limit").value_or(historyLength));
}

static Reading sessionLogs(const Use &use)
{
    return use.host.sessionHistory(use.args.trimmedText(u"query"), historyLength);
}

static Reading dayRecap(const Use &use)
{
    const auto count = [&use](QStringView key, int least) {
        return std::clamp(use.args.intArg(key).value_or(least), least, 365);
    };
    const int days = count(u"days", 1);
    // For "the last three days", a brain may send the three alone.
    return use.host.dayRecap(std::max(count(u"days_ago", 0), days - 1), days);
}

static Aim agentFor(Use use)
{
    const ToolArguments &args = use.args;
    auto order = use.approved ? use.approved->target.order : nullptr; // after the yes exactly this is sent
    if (!order) {
        if (args.text(u"query").isEmpty() || !args.optionalText(u"message"))
            co_return CallTarget(); // the tool says what is missing
        const QString mode = args.text(u"mode") + (args.isTrue(u"force") ? u" force"_s : QString());
        const auto prepared = co_await use.host.prepareOrder(args.text(u"query"), args.text(u"message"), mode);
        if (!prepared)
            co_return prepared.error();
        order = std::make_shared<const PreparedOrder>(*prepared);
    }
    CallTarget target{.place = order->addressee, .order = order};
    const bool onlyOpens = order->text.isEmpty();
    if (order->work.isStop || onlyOpens)
        target.effect = CallTarget::Harmless;
    if (order->addressee.isEmpty()) // the sidecar gets it
        co_return target;
    target.question = (order->work.isStop ? u"Stop what %1 is doing?"_s
                           : onlyOpens    ? u"Open %1?"_s
                                          : u"Send this to %1?"_s)
                          .arg(order->addressee);
    target.details = order->request;
    const QString folder = order->work.desiredCwd.value_or(QString());
    if (const auto warning = co_await AskBeforeStarting::warningOf(order->work.agentKind, folder)) {
        target.details = QString(order->request + "\n\n"_L1 + *warning).trimmed();
        target.effect = CallTarget::Anything;
    }
    co_return target;
}

static Aim findAgent(const Use &use)
{
    return agentFor(use);
}

static Order continueSession(const Use &use)
{
    return use.target.order ? use.host.sendOrder(*use.target.order)
                            : refused(u"continue_session"_s, u"continue_session needs query and message."_s);
}

/// Nobody is asked about what only the realtime model may do.
static Aim mayDispatch(const Use &use)
{
    const QString task = use.args.text(u"task");
    if (task.isEmpty() || use.host.caller == Caller::Realtime)
        return aimed(CallTarget());
    return aimed(OrderResult{MacActionResult::failed(u"run_agent_task"_s, SidecarPolicy::refuseDeepRun(task))});
}

static Order runAgentTask(const Use &use)
{
    const QString task = use.args.text(u"task");
    return task.isEmpty() ? refused(u"run_agent_task"_s, u"run_agent_task needs task."_s) : use.host.dispatchTask(task);
}

Rows ToolTable::sessionRows()
{
    static constexpr Row rows[] = {
        {u"read_notch_state", [](const Use &use) { return use.host.notchContext(); }},
        {u"read_session_updates", sessionUpdates},
        {u"list_sessions", sessionUpdates},
        {u"read_session_history", sessionHistory},
        {u"read_session_logs", sessionLogs},
        {u"read_day_recap", dayRecap},
        {u"continue_session", continueSession, Row::Untouched, findAgent},
        {u"run_agent_task", runAgentTask, Row::Untouched, mayDispatch},
    };
    return rows;
}
