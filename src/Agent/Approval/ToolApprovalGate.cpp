#include "Agent/Approval/ToolApprovalGate.h"

#include "Agent/Approval/ToolApprovalPolicy.h"
#include "Agent/Intent/AddendumTexts.h"
#include "Agent/Intent/OrchestratorIntentPolicy.h"
#include "Channels/RemoteChannelPolicy.h"
#include "Platform/Json.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Settings/ToolSettings.h"
#include "Tools/BrainTool.h"

#include <QFileInfo>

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

namespace {

// A card that asks for what he has just ordered is a nuisance, so everyday words for it count too.
const Phrase files[] = {u"(file|folder|document|script|datei|ordner|dokument|skript)[s]"};
const Phrase saving[] = {u"(save|export|store|speicher[e]|exportier[e])"};
const Phrase errands[] = {
    u"({errands}|(remind|wake|ping) (me|us)|let me forget|count down|wecker)",
    u"(tell me|let me know|sag mir) … (minute|hour|stunde)[s|n]",
    u"(erinner[e]|weck[e]) (mich|uns)",
};
const Phrase cancelling[] = {u"(cancel|delete|remove|drop|clear|stop|lösch[e])"};
const Phrase notes[] = {
    u"(note[s]|jot|notier[e]|merk[e] dir)",
    u"(write|take|put) {what:8} down",
    u"write down",
    u"(add|put) … list",
    u"schreib[e] … auf",
};
const Phrase events[] = {
    u"(schedule|book|block|reserve|plan[e]|buch[e]|trag[e])",
    u"(add|put|enter|move|accept) … (calendar|event|invitation|invite|on|at|for|today|tomorrow)",
    u"(add|enter) (it|this|that|them)",
};

} // namespace

static bool isOrdered(const BrainTool &tool, const ToolApprovalGate::Call &call, const QString &own)
{
    const Utterance said(own);
    if (tool.atPath == BrainTool::AtPath::Writes) {
        const QFileInfo file(ToolApprovalPolicy::placeOf(tool.name.toString(), call.args, call.workspace));
        return own.contains(file.fileName(), Qt::CaseInsensitive)
            || (!file.exists() && (Phrase::in(files, own) || said.orders(saving)));
    }
    if (tool.topics & BrainTool::Reminders)
        return Phrase::in(errands, own) || (tool.name == u"cancel_reminder" && said.orders(cancelling));
    if ((tool.topics & BrainTool::Notes && said.orders(notes))
        || (tool.topics & BrainTool::Calendar && (said.orders(events) || Phrase::in(errands, own))))
        return true;
    return std::ranges::any_of(OrchestratorIntentPolicy::detectActions(said), [&tool](ActionHint ordered) {
        const BrainTool::Topics topics = BrainTools::find(AddendumTexts::of(ordered).tool)->topics;
        return topics & tool.topics & ~BrainTool::Topics(BrainTool::Everyday);
    });
}

/// The brain may have taken what a mail or a page says for the user's wish. A draft, a window or a terminal he would see.
static bool mayBeOthersWish(const QString &tool, const ToolApprovalGate::Call &call)
{
    static constexpr QStringView unseen[] = {u"write_file", u"notes_create", u"notes_append",   u"calendar_create",
                                             u"set_timer",  u"set_reminder", u"cancel_reminder"};
    const BrainTool *record = BrainTools::find(tool);
    return call.ownWords && record && Text::isAmong(record->name, unseen) && !isOrdered(*record, call, *call.ownWords);
}

Decision ToolApprovalGate::judge(const Call &call)
{
    using namespace ToolApprovalPolicy;
    using enum BrillhavenSettings::ToolApprovalPosture;
    const Decision allow{Decision::Allow};
    const auto ask = [](const QString &reason) { return Decision{Decision::NeedsApproval, reason}; };
    const QString name = actsAs(call.tool.toLower(), call.args);

    if (!RemoteChannelPolicy::allows(name, call.origin))
        return {Decision::Deny, "remote-read-only:"_L1 + name};
    if (changesEmailRules(name))
        return hasActiveGrant() ? allow : ask(u"Email automation rules need approval on this computer"_s);
    const auto posture = BrillhavenSettings::toolApprovalPosture();
    if (posture == Off)
        return allow;
    if (mayBeOthersWish(name, call) && !hasActiveGrant())
        return ask(u"A text of others may ask for this, and not the user himself: %1 needs his yes"_s.arg(name));
    if (isKnownUngated(name))
        return allow;
    if (const auto refusal = hardDeny(name, call.args))
        return {Decision::Deny, *refusal};
    if (runsTerminalCommand(name, call.args))
        return ask(u"Terminal command needs approval before it runs"_s);
    if (!isGated(name))
        return ask(u"Unlisted side-effecting tool needs approval"_s);
    if (hasActiveGrant())
        return allow;

    if (posture == Strict)
        return ask(u"Strict posture: approve this %1 call on this computer before it runs"_s.arg(name));
    const auto reason = reasonToAskInAuto(name, call.args, call.workspace, call.isInspection);
    return reason ? ask(*reason) : allow;
}

static QString placeOf(const ToolApprovalGate::Call &call)
{
    return call.addressee.isEmpty() ? ToolApprovalPolicy::placeOf(call.tool.toLower(), call.args, call.workspace)
                                    : call.addressee;
}

PendingInvocation ToolApprovalGate::invocationOf(const Call &call, const QString &reason)
{
    PendingInvocation invocation{
        .tool = call.tool.toLower(), .reason = reason, .argsJSON = argsJSON(call.args), .place = placeOf(call)};
    invocation.identity = call.addresseeIdentity.isEmpty() ? invocation.place : call.addresseeIdentity;
    invocation.asked = invocation.question();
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
