#include "Agent/Tools/ToolExecution.h"

#include "Agent/Tools/ToolTable.h"
#include "Channels/ChatTurnOriginPolicy.h"
#include "Channels/RemoteChannelPolicy.h"
#include "Desktop/Workspace/HostWorkspaceTools.h"
#include "Platform/Background.h"
#include "Platform/Log.h"
#include "Platform/Text.h"
#include "Voice/Recovery/ProviderCLIToolOutput.h"

using namespace Qt::StringLiterals;
using Decision = ToolApprovalGate::Decision;
using RivuderoToolLoop::shownToolName;

static Decision decide(const ToolApprovalGate::Call &call)
{
    if (const auto refusal = HostWorkspaceTools::recoveredOverwriteRefusal(call.tool, call.args))
        return {Decision::Deny, *refusal};
    ToolApprovalGate &gate = ToolApprovalGate::shared();
    // The brain can forge the mark, and a remote turn must not put a card in place of the user's own.
    if (!ProviderCLIToolOutput::isRecovered(call.tool, call.args) || !ChatTurnOrigins::isLocal(call.origin))
        return gate.evaluate(call);
    return gate.requireOneShot(
        call, u"Recovered from the reply — approve this %1 call on the Mac"_s.arg(call.tool.toLower()));
}

static std::optional<QString> refusalBeforeExecute(const ToolApprovalGate::Call &call)
{
    if (!RemoteChannelPolicy::allows(call.tool, call.origin)) {
        log(u"[ToolGate] remote read-only deny %1"_s.arg(shownToolName(call.tool)));
        return u"FAILED: %1 — remote channels are read-only."_s.arg(call.tool);
    }
    const Decision decision = decide(call);
    if (decision.kind == Decision::Allow)
        return std::nullopt;
    const bool isDenied = decision.kind == Decision::Deny;
    const QString tool = isDenied ? call.tool : decision.tool;
    // What follows the dash of a denial is a path of the user's.
    log(isDenied ? u"[ToolGate] DENY %1: %2"_s.arg(shownToolName(tool), decision.reason.section(u" — "_s, 0, 0))
                 : u"[ToolGate] NEED APPROVAL %1: %2"_s.arg(shownToolName(tool), decision.reason));
    return ToolApprovalGate::blockedMessage(tool, decision.reason);
}

QCoro::Task<QString> RivuderoToolLoop::execute(ToolApprovalGate::Call call, Host host, std::stop_token stop,
                                               std::function<void()> onAllowed)
{
    call.workspace = host.sessionWorkspace();
    ToolApprovalGate::shared(); // so that it belongs to the main thread
    const auto refusal = co_await Background::ResultOf(
        [call, stop] { return stop.stop_requested() ? std::nullopt : refusalBeforeExecute(call); });
    if (stop.stop_requested())
        co_return {};
    if (refusal)
        co_return *refusal;
    if (onAllowed)
        onAllowed();
    const ToolTable::Use use{call.tool, {call.args}, std::move(host), call.workspace, stop};
    co_return co_await ToolTable::run(use);
}

QString RivuderoToolLoop::shownToolName(const QString &tool)
{
    return Text::clipped(tool, 64).simplified();
}
