#include "App/Chat/IslandConfirmFlow.h"

#include "Agent/Approval/ToolApprovalGate.h"
#include "Agent/Inspector/BrainInspectorLog.h"
#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Island/IslandState.h"
#include "App/Talk/TalkState.h"
#include "Channels/ChatTurnOriginPolicy.h"
#include "Platform/Facilities/ScreenLock.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Settings/ToolSettings.h"
#include "Voice/Talk/VoiceThreadPolicy.h"

#include <QUuid>

using namespace Qt::StringLiterals;

using Kind = IslandConfirm::Kind;
using IslandConfirmPolicy::Speech;
using enum ApproveCardOutcome;

constexpr std::chrono::minutes callLifetime{10};
constexpr qsizetype longestInActivity = 500;
constexpr auto speechSource = "speech"_L1;
constexpr auto otherRequest = "other request"_L1;

IslandConfirmFlow::IslandConfirmFlow(AppState &app, QObject *parent)
    : QObject(parent), m_app(app), m_cards(*Platform::current().clock), m_status(*app.activity())
{
    m_cards.onChange = [this] { show(); };
    m_cards.onExpired = [this](const IslandConfirm &card) { end(card, Expired, {}); };
    m_cards.isInView = [this](const IslandConfirm &card) { return isInView(card); };
    const auto look = [this] { m_cards.look(); };
    connect(app.island(), &IslandState::surfaceChanged, this, look);
    connect(app.island(), &IslandState::showSettingsChanged, this, look);
    connect(app.companion()->hud(), &CompanionHudController::isExpandedChanged, this, look);
    connect(&ToolApprovalGate::shared(), &ToolApprovalGate::revoked, this, [this] {
        const QStringList ids = m_questions.keys();
        for (const QString &id : ids) {
            if (!m_questions.value(id).calls.isEmpty())
                withdraw(id);
        }
    });
}

bool IslandConfirmFlow::isInView(const IslandConfirm &card) const
{
    const IslandState &island = *m_app.island();
    const bool isCovered = island.showSettings() && card.kind != Kind::Mail;
    return !ScreenLock::shared().isOn()
        && ((island.isExpanded() && !isCovered) || m_app.companion()->hud()->isExpanded());
}

void IslandConfirmFlow::show()
{
    const std::optional<IslandConfirm> card = m_cards.card();
    if (!card)
        m_status.end(); // first: while the card is there, a screen reader reads it and not the line
    m_app.chat()->setIslandConfirm(card);
    if (card)
        m_status.show(StatusHold::Importance::Question,
                      card->takesWords() ? u"Waits for your Yes or No"_s : u"Waits for your click on Yes or No"_s);
}

void IslandConfirmFlow::present(const QString &cardID)
{
    using enum BrillhavenSettings::ToolApprovalPosture;
    const QList<PendingInvocation> &calls = m_questions[cardID].calls;
    const PendingInvocation &call = calls.constFirst();
    const IslandConfirm card{.id = cardID,
                             .question = PendingInvocation::question(calls),
                             .tool = call.tool,
                             .reason = call.reason,
                             .detail = PendingInvocation::cardDetail(calls),
                             .createdAt = Platform::current().clock->now(),
                             .isByStrictPosture = BrillhavenSettings::toolApprovalPosture() == Strict,
                             .needsTap = call.target.needsClick};
    m_cards.present(card, callLifetime);

    if (m_app.companion()->hud()->isExpanded()) // the bubble shows the card, and an opening island would close it
        m_app.island()->setIslandPane(IslandPane::Chat);
    else
        m_app.island()->open(IslandState::Opening::Question, IslandPane::Chat);
    m_app.talk()->setAvatarAnim(u"talking"_s);
    m_app.activity()->pushActivity(
        ActivityKind::Lifecycle, u"Tool gate"_s,
        QStringList{card.tool + ": "_L1 + card.reason, Text::clipped(card.detail, longestInActivity)}.join(u" · "_s));
}

QString IslandConfirmFlow::askAboutCalls(const QList<PendingInvocation> &calls, Answered answered)
{
    const QString id = QUuid::createUuid().toString(QUuid::WithoutBraces).first(8);
    m_questions[id] = {std::move(answered), calls};
    present(id);
    return id;
}

bool IslandConfirmFlow::askAlso(const QString &cardID, const PendingInvocation &call)
{
    const auto question = m_questions.find(cardID);
    if (question == m_questions.end())
        return false;
    question->calls << call;
    present(cardID);
    m_cards.renew(cardID);
    return true;
}

void IslandConfirmFlow::ask(const IslandConfirm &card, std::chrono::seconds lifetime, Answered answered)
{
    m_questions[card.id] = {std::move(answered)};
    m_cards.present(card, lifetime);
}

bool IslandConfirmFlow::withdraw(const QString &cardID)
{
    const std::optional<IslandConfirm> card = m_cards.remove(cardID);
    if (card)
        end(*card, Withdrawn, {});
    return card.has_value();
}

QList<PendingInvocation> IslandConfirmFlow::waitingCalls() const
{
    QList<PendingInvocation> calls;
    for (const Question &question : m_questions)
        calls << question.calls;
    return calls;
}

bool IslandConfirmFlow::asksAlready(const QList<PendingInvocation> &calls)
{
    // All of them: "make that 3 nights" changes one field of a form.
    const auto card = std::ranges::find_if(m_questions, [&calls](const Question &question) {
        return std::ranges::all_of(calls, [&question](const PendingInvocation &call) {
            return std::ranges::any_of(question.calls, std::bind_front(&PendingInvocation::repeats, &call));
        });
    });
    if (card == m_questions.end())
        return false;
    m_cards.renew(card.key());
    return true;
}

void IslandConfirmFlow::resolve(bool accept, const QString &source, const QString &cardID)
{
    if (accept)
        KeyFocus::shared().noteRequest();
    KeyFocus::shared().noteAnswer();
    decide(accept, source, cardID);
}

bool IslandConfirmFlow::refuse()
{
    const std::optional<IslandConfirm> card = m_cards.card();
    if (!card || !isInView(*card))
        return false;
    decide(false, u"escape"_s, card->id);
    return true;
}

void IslandConfirmFlow::askLessOften()
{
    using enum BrillhavenSettings::ToolApprovalPosture;
    BrillhavenSettings::toolApprovalPosture.set(Auto);
    tell(u"Tool posture → "_s + Cases::label(Auto), u"Tool approval set to %1."_s.arg(Cases::label(Auto)));
    m_cards.look();
}

std::optional<IslandConfirm> IslandConfirmFlow::cardForWords(ChatTurnOrigin origin, Speech answer) const
{
    const std::optional<IslandConfirm> card = m_cards.card();
    const bool isMeant = ChatTurnOrigins::isLocal(origin) && card && card->kind != Kind::Mail
        && (!card->isPassedOver || answer == Speech::Deny) && isInView(*card);
    return isMeant ? card : std::nullopt;
}

Speech IslandConfirmFlow::meaningOf(const QString &text, ChatTurnOrigin origin) const
{
    const Speech answer = IslandConfirmPolicy::speechDecision(text);
    return cardForWords(origin, answer) ? answer : Speech::None;
}

std::optional<ApproveCardOutcome> IslandConfirmFlow::answerInWords(const QString &text, ChatTurnOrigin origin,
                                                                   const std::optional<QDateTime> &saidAt)
{
    const Speech answer = meaningOf(text, origin);
    if (answer == Speech::Approve || answer == Speech::Deny) {
        const IslandConfirm card = *cardForWords(origin, answer);
        if (answer == Speech::Approve && saidAt && card.createdAt > *saidAt)
            return std::nullopt; // it was said to something else
        if (const auto outcome = decide(answer == Speech::Approve, speechSource, card.id))
            return outcome;
    } else if (answer == Speech::Instead) {
        decide(false, otherRequest, cardForWords(origin)->id);
    }
    passOver(saidAt);
    return std::nullopt;
}

std::optional<ApproveCardOutcome> IslandConfirmFlow::decide(bool accept, const QString &source, const QString &cardID)
{
    if (accept && ScreenLock::shared().isOn())
        return std::nullopt; // the card goes on waiting for the user
    const auto decision = m_cards.decide(accept, cardID, source == speechSource ? AnswerBy::Words : AnswerBy::Tap);
    if (!decision)
        return std::nullopt;
    if (decision->outcome == Blocked)
        m_app.activity()->setStatusMessage(u"Tap Yes on the card for terminal commands"_s);
    else
        end(decision->card, decision->outcome, source);
    return decision->outcome;
}

void IslandConfirmFlow::end(const IslandConfirm &card, ApproveCardOutcome outcome, const QString &source)
{
    const Question question = m_questions.take(card.id);
    if (card.kind == Kind::ToolCall)
        tellOutcome(card, outcome, source);
    if (outcome == Granted)
        dropRepeated(question.calls);
    question.answered(source == otherRequest ? Withdrawn : outcome, source);
}

/// "Yes, and save it" brings a card with the former one's steps, which aren't to be done twice.
void IslandConfirmFlow::dropRepeated(const QList<PendingInvocation> &granted)
{
    const auto isGranted = [&granted](const PendingInvocation &call) {
        return std::ranges::any_of(granted, std::bind_front(&PendingInvocation::repeats, &call));
    };
    QStringList repeated;
    for (const auto &[id, question] : std::as_const(m_questions).asKeyValueRange())
        if (!question.calls.isEmpty() && std::ranges::all_of(question.calls, isGranted))
            repeated << id;
    for (const QString &id : std::as_const(repeated))
        if (m_cards.remove(id))
            m_questions.take(id).answered(Withdrawn, {});
}

void IslandConfirmFlow::tellOutcome(const IslandConfirm &card, ApproveCardOutcome outcome, const QString &source)
{
    if (outcome == Granted) {
        m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Confirm yes"_s, source + u" · "_s + card.tool);
        // A yes in the next words stands in the chat, below the question.
        return tell(u"Approved, this once."_s,
                    source == speechSource ? QString() : u"You said Yes: %1"_s.arg(card.question));
    }
    const bool hasSaidNo = outcome == Cancelled && source != otherRequest;
    const QString line = outcome == Expired ? u"No answer came, so it was not done: %1"_s
        : hasSaidNo                         ? u"You said No: %1"_s
                                            : u"Not done: %1"_s;
    // The brain has perhaps just said that it waits for a Yes, and would say so again.
    m_app.chat()->noteOnEndedAnswer(VoiceThreadPolicy::noteOnCard.toString() + line.arg(card.question));
    tell(outcome == Expired ? u"Confirm timed out"_s : u"Cancelled"_s, line.arg(card.question));
    BrainInspectorLog::shared().noteSuppressed((outcome == Expired ? u"Confirm expired · "_s : u"User declined "_s)
                                               + card.tool);
    if (outcome != Expired)
        return m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Confirm no"_s, source + u" · "_s + card.tool);
    // Just after an answer, this would seem to be about that one.
    if (!m_app.talk()->talkTurnBusy() && m_app.talk()->isFreeToAnnounce())
        m_app.talk()->announceIfAllowed(u"Timed out — I didn't run that."_s);
}

void IslandConfirmFlow::tell(const QString &status, const QString &chatLine)
{
    m_app.activity()->setStatusMessage(status);
    m_app.chat()->appendOrchestratorChat(OrchestratorChatMessage::Role::System, chatLine);
}

#include "moc_IslandConfirmFlow.cpp"
