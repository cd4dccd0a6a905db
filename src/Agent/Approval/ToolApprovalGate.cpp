#include "Agent/Approval/ToolApprovalGate.h"

#include "Channels/RemoteChannelPolicy.h"
#include "Platform/Facilities/ScreenLock.h"
#include "Platform/Json.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Safety/UntrustedContent.h"
#include "Settings/ToolSettings.h"

#include <QUuid>

using namespace Qt::StringLiterals;
using Decision = ToolApprovalGate::Decision;
using Source = ToolApprovalGate::ApprovalSource;

constexpr int leastGrantMinutes = 5;

ToolApprovalState::Time ToolApprovalGate::time()
{
    const Clock &clock = *Platform::current().clock;
    return {clock.now(), clock.elapsed()};
}

static QString nameOf(Source source)
{
    return source == Source::LocalTyping ? u"localTyping"_s
        : source == Source::LocalVoice   ? u"localVoice"_s
                                         : u"onDeviceCard"_s;
}

ToolApprovalGate &ToolApprovalGate::shared()
{
    return Platform::current().shared<ToolApprovalGate>();
}

Source ToolApprovalGate::sourceOf(ChatTurnOrigin origin)
{
    switch (origin) {
    case ChatTurnOrigin::LocalTyping: return Source::LocalTyping;
    case ChatTurnOrigin::LocalVoice: return Source::LocalVoice;
    case ChatTurnOrigin::OnDeviceCard: return Source::OnDeviceCard;
    default: return Source::Remote;
    }
}

QString ToolApprovalGate::argsJSON(const QJsonObject &args)
{
    return QString::fromUtf8(Json::text(args));
}

Decision ToolApprovalGate::evaluate(const Call &call)
{
    const Decision decision = judge(call);
    if (decision.kind == Decision::NeedsApproval)
        return requireOneShot(call, decision.reason);
    if (decision.kind == Decision::Allow)
        forget(call);
    return decision;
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
    const auto reason = reasonToAskInAuto(name, call.args, call.workspace, call.isInspection, call.read);
    return reason ? ask(*reason) : allow;
}

Decision ToolApprovalGate::requireOneShot(const Call &call, const QString &reason)
{
    return consumeOneShot(call) ? Decision{Decision::Allow} : needsApproval(call, reason);
}

static bool isSame(const PendingInvocation &held, const QString &tool, const QString &argsJSON)
{
    return held.tool == tool && held.argsJSON == argsJSON;
}

static bool isSameThere(const PendingInvocation &held, const PendingInvocation &present)
{
    return isSame(held, present.tool, present.argsJSON) && held.identity == present.identity;
}

static QString placeOf(const ToolApprovalGate::Call &call)
{
    return call.addressee.isEmpty() ? ToolApprovalPolicy::placeOf(call.tool.toLower(), call.args, call.workspace)
                                    : call.addressee;
}

/// As the user would be asked about it now. Looks at the disk.
static PendingInvocation invocationOf(const ToolApprovalGate::Call &call)
{
    PendingInvocation invocation{
        .tool = call.tool.toLower(), .argsJSON = ToolApprovalGate::argsJSON(call.args), .place = placeOf(call)};
    invocation.identity = call.addresseeIdentity.isEmpty() ? invocation.place : call.addresseeIdentity;
    invocation.asked = invocation.question();
    return invocation;
}

bool ToolApprovalGate::consumeOneShot(const Call &call)
{
    const PendingInvocation present = invocationOf(call);
    {
        const std::scoped_lock lock(m_lock);
        const ToolApprovalState::Time now = time();
        const auto approved = std::ranges::find_if(m_state.lastPending, [&](const PendingInvocation &held) {
            return isSameThere(held, present) && held.asked == present.asked && ToolApprovalState::mayRun(held, now);
        });
        if (approved == m_state.lastPending.end())
            return false;
        if (!ToolApprovalPolicy::mayFollowItself(approved->tool))
            m_state.done << *approved;
    }
    forget(call);
    return true;
}

QStringList ToolApprovalGate::placesAskedAbout(const Call &call) const
{
    const std::scoped_lock lock(m_lock);
    QStringList places;
    for (const PendingInvocation &held : m_state.lastPending) {
        if (held.approved && isSame(held, call.tool.toLower(), argsJSON(call.args)))
            places << held.identity;
    }
    return places;
}

void ToolApprovalGate::forget(const Call &call)
{
    QStringList unanswered;
    {
        const QString name = call.tool.toLower();
        const QString args = argsJSON(call.args);
        const std::scoped_lock lock(m_lock);
        m_state.lastPending.removeIf([&](const PendingInvocation &held) {
            const bool isThis = isSame(held, name, args);
            if (isThis && !held.approved)
                unanswered << held.id;
            return isThis;
        });
    }
    for (const QString &id : std::as_const(unanswered))
        Q_EMIT approvalNotNeeded(id);
}

Decision ToolApprovalGate::needsApproval(const Call &call, const QString &reason)
{
    PendingInvocation pending = invocationOf(call);
    pending.id = QUuid::createUuid().toString(QUuid::WithoutBraces).toUpper();
    pending.reason = reason;
    pending.userText = call.userText ? std::optional(call.userText->trimmed()) : std::nullopt;
    pending.origin = call.origin;
    pending.at = time().now;
    if (!pending.fitsOnCard())
        return {Decision::Deny, u"The call is too long to be shown for approval, so send a shorter one"_s};
    {
        const std::scoped_lock lock(m_lock);
        m_state.dropStale(time());
        if (std::ranges::any_of(m_state.refused,
                                [&](const PendingInvocation &refused) { return isSameThere(refused, pending); }))
            return {Decision::Deny, u"The user said No to this very call. Don't repeat it"_s};
        // Resumed after a yes, a brain may repeat all that it had asked for.
        if (!m_state.activeResume.isEmpty() && std::ranges::any_of(m_state.done, [&](const PendingInvocation &done) {
                return isSameThere(done, pending);
            }))
            return {Decision::Deny, u"The user has allowed this very call before, and it has run. Don't repeat it"_s};
        const auto asked = std::ranges::find_if(m_state.lastPending, [&](const PendingInvocation &held) {
            return !held.approved && isSameThere(held, pending);
        });
        if (asked == m_state.lastPending.end()) {
            m_state.lastPending << pending;
        } else {
            pending.id = asked->id;
            pending.hasCard = asked->hasCard;
            *asked = pending;
        }
    }
    Q_EMIT toolApprovalNeeded({{u"callID"_s, pending.id},
                               {u"tool"_s, pending.tool},
                               {u"reason"_s, reason},
                               {u"argsJSON"_s, pending.argsJSON},
                               {u"argsSummary"_s, pending.cardDetail()},
                               {u"question"_s, pending.asked},
                               {u"userText"_s, pending.userText ? QVariant(*pending.userText) : QVariant()}});
    return {Decision::NeedsApproval, reason, pending.tool};
}

std::optional<PendingInvocation> ToolApprovalGate::peekPending(std::chrono::seconds maxAge)
{
    const std::scoped_lock lock(m_lock);
    const PendingInvocation *first = m_state.firstWaiting(time(), maxAge);
    return first ? std::optional(*first) : std::nullopt;
}

QList<PendingInvocation> ToolApprovalGate::waitingCalls() const
{
    const std::scoped_lock lock(m_lock);
    QList<PendingInvocation> calls = m_state.lastPending;
    calls.removeIf([now = time()](const PendingInvocation &call) {
        return call.approved || !ToolApprovalState::isFresh(call, now);
    });
    return calls;
}

std::optional<PendingInvocation> ToolApprovalGate::heldCall(const QString &callID) const
{
    const std::scoped_lock lock(m_lock);
    const auto call = std::ranges::find(m_state.lastPending, callID, &PendingInvocation::id);
    return call == m_state.lastPending.end() ? std::nullopt : std::optional(*call);
}

std::optional<QString> ToolApprovalGate::pendingSummary()
{
    const auto pending = peekPending();
    return pending ? std::optional<QString>(pending->tool + ": "_L1 + pending->reason) : std::nullopt;
}

void ToolApprovalGate::noteCard(const QString &callID)
{
    const std::scoped_lock lock(m_lock);
    if (PendingInvocation *call = m_state.find(callID))
        call->hasCard = true;
}

std::optional<QString> ToolApprovalGate::approvePendingCall(Source source, const QString &callID)
{
    const std::scoped_lock lock(m_lock);
    const ToolApprovalState::Time now = time();
    m_state.dropStale(now);
    PendingInvocation *call = m_state.find(callID);
    if (source == Source::Remote || ScreenLock::shared().isOn() || !call || call->approved
        || (call->requiresOnScreenCard() && source != Source::OnDeviceCard))
        return std::nullopt;

    call->approved = true;
    call->approvedUntil = now.elapsed + ToolApprovalState::approvalLifetime;
    log(u"[ToolGate] one-shot approval %1 via %2"_s.arg(call->tool, nameOf(source)));
    return u"Approved, this once."_s;
}

bool ToolApprovalGate::hasOneShotApproval() const
{
    const std::scoped_lock lock(m_lock);
    return std::ranges::any_of(m_state.lastPending, [now = time()](const PendingInvocation &call) {
        return ToolApprovalState::mayRun(call, now);
    });
}

void ToolApprovalGate::clearPending(const QString &callID)
{
    const std::scoped_lock lock(m_lock);
    m_state.lastPending.removeIf([&](const PendingInvocation &call) { return call.id == callID; });
}

void ToolApprovalGate::refuse(const QString &callID)
{
    const std::scoped_lock lock(m_lock);
    if (const PendingInvocation *call = m_state.find(callID))
        m_state.refused << *call;
    m_state.lastPending.removeIf([&](const PendingInvocation &call) { return call.id == callID; });
}

void ToolApprovalGate::noteRun(const QString &call)
{
    const std::scoped_lock lock(m_lock);
    m_state.run << call;
}

QStringList ToolApprovalGate::callsRun() const
{
    const std::scoped_lock lock(m_lock);
    return m_state.run;
}

void ToolApprovalGate::forgetAnswers()
{
    const std::scoped_lock lock(m_lock);
    m_state.dropStale(time());
    if (m_state.lastPending.isEmpty()) // else a yes may still take up an earlier request
        m_state.run.clear();
    m_state.refused.clear();
    m_state.done.clear();
}

bool ToolApprovalGate::beginResume(const QString &callID)
{
    const auto call = heldCall(callID);
    if (!call || !call->approved)
        return false;
    QStringList askedAgain; // as the first yes ran out while this turn had to wait
    {
        const std::scoped_lock lock(m_lock);
        m_state.lastPending.removeIf([&](const PendingInvocation &other) {
            const bool isAgain = other.id != callID && isSame(other, call->tool, call->argsJSON);
            if (isAgain)
                askedAgain << other.id;
            return isAgain;
        });
        if (PendingInvocation *held = m_state.find(callID))
            held->approvedUntil = time().elapsed + ToolApprovalState::approvalLifetime;
        m_state.activeResume = callID;
    }
    for (const QString &id : std::as_const(askedAgain))
        Q_EMIT approvalNotNeeded(id);
    return true;
}

std::optional<PendingInvocation> ToolApprovalGate::endResume()
{
    const std::scoped_lock lock(m_lock);
    const PendingInvocation *held = m_state.find(std::exchange(m_state.activeResume, {}));
    if (!held || !held->approved)
        return std::nullopt;
    const PendingInvocation unused = *held;
    m_state.lastPending.removeIf([&unused](const PendingInvocation &call) { return call.id == unused.id; });
    return unused;
}

void ToolApprovalGate::grantSession(int minutes)
{
    const std::chrono::minutes length(std::max(leastGrantMinutes, minutes));
    const std::scoped_lock lock(m_lock);
    const ToolApprovalState::Time now = time();
    const PendingInvocation *first = m_state.firstWaiting(now);
    m_state.grantEndsAt = now.elapsed + length;
    log(u"[ToolGate] session grant until %1 +0000 · pending=%2"_s.arg(
        now.now.addDuration(length).toUTC().toString(u"yyyy-MM-dd HH:mm:ss"), first ? first->tool : u"none"_s));
}

void ToolApprovalGate::revokeSession()
{
    {
        const std::scoped_lock lock(m_lock);
        m_state = {};
        log(u"[ToolGate] session grant revoked");
    }
    Q_EMIT revoked();
}

bool ToolApprovalGate::hasActiveGrant()
{
    const std::scoped_lock lock(m_lock);
    if (!m_state.hasGrant(time()))
        m_state.grantEndsAt.reset();
    return m_state.grantEndsAt.has_value();
}

// No single word of assent: to the card that is one as the very next thing said, and later it may answer anything.
constexpr QStringView approvePhrases[] = {u"allow tools",     u"approve tools", u"tools allowed",
                                          u"grant tools",     u"approve bash",  u"go ahead with tools",
                                          u"authorize tools", u"unlock tools",  u"allow destructive"};
constexpr QStringView revokePhrases[] = {u"revoke tools", u"lock tools", u"disallow tools", u"strict tools again"};

QString ToolApprovalGate::blockedMessage(const QString &tool, const Decision &decision)
{
    const QString line = u"BLOCKED (%1): %2 — %3."_s.arg(Cases::rawValue(BrillhavenSettings::toolApprovalPosture()),
                                                         tool, decision.reason);
    if (decision.kind == Decision::Deny)
        return line;
    return line + u" A card asks the user. Once he has said Yes, it runs by itself: don't call it again."_s;
}

std::optional<QString> ToolApprovalGate::handleUserSpeech(const QString &text, ApprovalSource source,
                                                          const std::optional<QString> &shownCall)
{
    constexpr qsizetype longest = 100; // a pasted file isn't read for these phrases
    if (source == ApprovalSource::Remote || text.size() > longest || UntrustedContent::containsFence(text))
        return std::nullopt;
    const QString phrase = text.toLower().trimmed();
    if (Text::isAmong(phrase, revokePhrases)) {
        revokeSession();
        return u"Tool grant revoked — destructive actions will ask again."_s;
    }
    if (!Text::isAmong(phrase, approvePhrases))
        return std::nullopt;

    const auto pending = shownCall ? heldCall(*shownCall) : peekPending();
    if (!pending && peekPending())
        return u"Read its card first, then say that again."_s;
    if (pending && pending->requiresOnScreenCard() && source != ApprovalSource::OnDeviceCard)
        return u"Terminal commands need the on-screen card."_s;
    const auto approval = pending ? approvePendingCall(source, pending->id) : std::nullopt;
    return approval.value_or(u"Nothing is waiting for approval. That phrase does not unlock tools."_s);
}

std::optional<PendingInvocation> ToolApprovalGate::callToResume() const
{
    const std::scoped_lock lock(m_lock);
    const auto call = std::ranges::find(m_state.lastPending, m_state.activeResume, &PendingInvocation::id);
    return call != m_state.lastPending.end() && ToolApprovalState::mayRun(*call, time()) ? std::optional(*call)
                                                                                         : std::nullopt;
}

#include "moc_ToolApprovalGate.cpp"
