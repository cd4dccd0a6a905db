#include "Agent/Approval/ToolApprovalGate.h"

#include "Channels/ChatTurnOriginPolicy.h"
#include "Channels/RemoteChannelPolicy.h"
#include "Platform/Json.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Settings/ToolSettings.h"
#include "Tools/BrainTool.h"

using namespace Qt::StringLiterals;
using Decision = ToolApprovalGate::Decision;

constexpr int leastGrantMinutes = 5;

ToolApprovalGate &ToolApprovalGate::shared()
{
    return Platform::current().shared<ToolApprovalGate>();
}

QString ToolApprovalGate::argsJSON(const QJsonObject &args)
{
    return QString::fromUtf8(Json::text(args));
}

Decision ToolApprovalGate::evaluate(const Call &call)
{
    using namespace ToolApprovalPolicy;
    using enum BrillhavenSettings::ToolApprovalPosture;
    const Decision allow{Decision::Allow};
    const auto ask = [](const QString &reason) { return Decision{Decision::NeedsApproval, reason}; };
    const QString name = actsAs(call.tool.toLower(), call.args);

    if (!RemoteChannelPolicy::allows(name, call.origin))
        return {Decision::Deny, "remote-read-only:"_L1 + name};
    if (BrainTools::atPath(name) == BrainTool::AtPath::Writes) {
        const QString place = ToolApprovalPolicy::placeOf(name, call.args, call.workspace);
        const std::scoped_lock lock(m_lock);
        m_written << place;
    }
    if (asksAlways(name))
        return hasActiveGrant() ? allow : ask(u"Email automation rules need approval on this computer"_s);
    const auto posture = BrillhavenSettings::toolApprovalPosture();
    if (posture == Off)
        return allow;
    if (isKnownUngated(name))
        return allow;
    if (call.target.effect == CallTarget::Anything)
        return ask((Text::isAmong(name, {u"bash", u"open_terminal"}) ? u"Terminal command"_s : name)
                   + " needs approval before it runs"_L1);
    if (!isGated(name))
        return ask(u"Unlisted side-effecting tool needs approval"_s);
    if (hasActiveGrant())
        return allow;

    if (posture == Strict)
        return ask(u"Strict posture: approve this %1 call on this computer before it runs"_s.arg(name));
    if (call.target.effect == CallTarget::Harmless && !call.isAfterCard)
        return allow;
    const Circumstances now{.workspace = call.workspace,
                            .said =
                                ChatTurnOrigins::isLocal(call.origin) ? call.userText.value_or(QString()) : QString(),
                            .read = call.read,
                            .hasWritten = call.hasWritten,
                            .written = written()};
    const auto reason = reasonToAskInAuto(name, call.args, now);
    return reason ? ask(*reason) : allow;
}

QSet<QString> ToolApprovalGate::written()
{
    const std::scoped_lock lock(m_lock);
    return m_written;
}

PendingInvocation ToolApprovalGate::invocationOf(const Call &call, const QString &reason)
{
    PendingInvocation invocation{
        .tool = call.tool.toLower(), .reason = reason, .argsJSON = argsJSON(call.args), .target = call.target};
    CallTarget &target = invocation.target;
    if (target.place.isEmpty())
        target.place = ToolApprovalPolicy::placeOf(invocation.tool, call.args, call.workspace);
    if (target.identity.isEmpty())
        target.identity = target.place;
    target.question = invocation.question();
    return invocation;
}

void ToolApprovalGate::grantSession(int minutes)
{
    const std::chrono::minutes length(std::max(leastGrantMinutes, minutes));
    const Clock &clock = *Platform::current().clock;
    const std::scoped_lock lock(m_lock);
    m_grantEndsAt = clock.elapsed() + length;
    log(u"[ToolGate] session grant until %1 +0000"_s.arg(
        clock.now().addDuration(length).toUTC().toString(u"yyyy-MM-dd HH:mm:ss")));
}

void ToolApprovalGate::revokeSession()
{
    {
        const std::scoped_lock lock(m_lock);
        m_grantEndsAt.reset();
        log(u"[ToolGate] session grant revoked");
    }
    Q_EMIT revoked();
}

bool ToolApprovalGate::hasActiveGrant()
{
    const std::scoped_lock lock(m_lock);
    return m_grantEndsAt && *m_grantEndsAt > Platform::current().clock->elapsed();
}

QString ToolApprovalGate::blockedMessage(const QString &tool, const Decision &decision)
{
    const QString line = u"BLOCKED (%1): %2 — %3."_s.arg(Cases::rawValue(BrillhavenSettings::toolApprovalPosture()),
                                                         tool, decision.reason);
    if (decision.kind == Decision::Deny)
        return line;
    return line + u" A card asks the user. Once he has said Yes, it runs by itself: don't call it again."_s;
}

#include "moc_ToolApprovalGate.cpp"
