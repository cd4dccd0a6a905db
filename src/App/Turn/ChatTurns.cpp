#include "App/Turn/ChatTurns.h"

#include "Agent/Approval/ToolApprovalGate.h"
#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Island/IslandState.h"
#include "App/Talk/TalkState.h"
#include "App/Turn/ChatTurn.h"
#include "App/Turn/OrchestratorTurn.h"
#include "App/Turn/TurnMemory.h"
#include "App/Turn/TurnTexts.h"
#include "Channels/ChatTurnOriginPolicy.h"
#include "Errands/Travel/TravelAssist.h"
#include "Errands/Travel/TravelRequest.h"
#include "Hands/SkillReceipt.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Voice/Persona/VessaPersonality.h"
#include "Voice/Talk/VoiceThreadStore.h"

using namespace Qt::StringLiterals;

ChatTurns::ChatTurns(AppState &app) : m_app(app), m_memory(std::make_unique<TurnMemory>())
{
    // Queued, as the code that begins or ends a turn has more to do first.
    QObject::connect(
        app.chat(), &ChatState::isChatBusyChanged, &m_context,
        [this] {
            if (m_app.chat()->isChatBusy() && !isRunning()) // a spoken question breaks off the last answer's judgement
                m_turn.stop();
            goOn();
        },
        Qt::QueuedConnection);
}

ChatTurns::~ChatTurns()
{
    for (const auto &question : std::as_const(m_questions))
        question->abandon();
}

static QCoro::Task<ChatTurnResult> judge(std::unique_ptr<ChatTurn> turn, ChatTurnResult result)
{
    co_return co_await turn->applyWorkVerificationIfNeeded(std::move(result));
}

QCoro::Task<ChatTurnResult> ChatTurns::runOrchestratorChatTurn(ChatTurnRequest request)
{
    if (m_app.chat()->isChatBusy())
        co_return {.display = u"I'm still answering the last request."_s, .model = request.turn.brain.model};

    const std::stop_token stop = m_turn.renew();
    auto turn = std::make_unique<ChatTurn>(m_app, *m_memory, m_answer, request, stop);
    const ChatTurnResult result = co_await turn->run();
    if (stop.stop_requested())
        co_return result;
    if (request.question && request.turn.origin == ChatTurnOrigin::LocalVoice)
        m_app.talk()->speakLateReply(result.spoken);
    const bool isVerdictWanted = turn->wasAskedToVerify();
    auto judgement = judge(std::move(turn), result); // which the next question breaks off
    if (isVerdictWanted)
        co_return co_await judgement;
    co_return result;
}

void ChatTurns::rememberAnswer(const QString &answer, const QStringList &tools, const std::optional<QString> &skillId)
{
    m_app.chat()->setLastFullAssistantOutput(answer);
    m_memory->lastCompletedTools = tools;
    m_memory->lastCompletedSkillId = skillId;
}

void ChatTurns::recordQuestion(const QString &words, ChatTurnOrigin origin)
{
    if (ChatTurnOrigins::isLocal(origin))
        VoiceThreadStore::shared().record(u"user"_s, words, Platform::current().clock->now());
}

void ChatTurns::recordAnswer(const TurnAnswer &answer, ChatTurnOrigin origin)
{
    if (!ChatTurnOrigins::isLocal(origin))
        return;
    const QDateTime now = Platform::current().clock->now();
    VoiceThreadStore &thread = VoiceThreadStore::shared();
    if (answer.isFailure)
        thread.record(u"note"_s, ChatHistoryPolicy::failureNote.toString(), now);
    thread.record(u"assistant"_s, answer.isFailure ? answer.below : answer.display, now);
}

void ChatTurns::stop()
{
    m_app.chat()->takeBackQuestion();
    cancel();
    const QList<std::shared_ptr<OpenQuestion>> waiting = std::exchange(m_questions, {});
    for (const auto &question : waiting)
        question->stop();
}

void ChatTurns::cancel()
{
    m_turn.stop();
    if (!isRunning())
        return;
    ChatTurn::leaveChat(m_app);
    m_app.chat()->noteOnAnswer(TurnTexts::stopped.toString());
    m_answer.end();
}

static QCoro::Task<> findAnswer(AppState *app, std::shared_ptr<OpenQuestion> question)
{
    const TurnAnswer answer = co_await OrchestratorTurn::runOrchestratorTurn(app, question);
    question->answer({answer});
}

std::shared_ptr<OpenQuestion> ChatTurns::ask(const TurnRequest &request)
{
    const auto question = std::make_shared<OpenQuestion>(*m_app.chat(), request);
    m_questions << question;
    findAnswer(&m_app, question);
    return question;
}

bool ChatTurns::isAtWork() const
{
    return std::ranges::any_of(m_questions,
                               [](const auto &question) { return question->isAtWork() || question->needsTurn(); });
}

void ChatTurns::goOn()
{
    if (m_app.chat()->isChatBusy())
        return;
    m_questions.removeIf([](const auto &question) { return question->isDone(); });
    const auto due = std::ranges::find_if(m_questions, &OpenQuestion::needsTurn);
    if (due == m_questions.end())
        return;
    // An opening island would close the bubble in which the user has just said yes.
    const bool isInBubble = m_app.companion()->hud()->isExpanded();
    TurnRequest asked = (*due)->request;
    asked.fromVoice = false; // its answer is spoken by `speakLateReply`
    const bool wasTypedThere = asked.intentSourceText && asked.origin != ChatTurnOrigin::LocalVoice;
    runOrchestratorChatTurn({.turn = asked, .question = *due, .expandIsland = !isInBubble, .isFromHud = wasTypedThere});
}

// No single word such as "yes", which can only be for a card.
constexpr QStringView approvePhrases[] = {u"allow tools",     u"approve tools", u"tools allowed",
                                          u"grant tools",     u"approve bash",  u"go ahead with tools",
                                          u"authorize tools", u"unlock tools",  u"allow destructive"};
constexpr QStringView revokePhrases[] = {u"revoke tools", u"lock tools", u"disallow tools", u"strict tools again"};

std::optional<ChatTurns::Reply> ChatTurns::answerHeldCall(const QString &words, ChatTurnOrigin origin,
                                                          const std::optional<QDateTime> &saidAt)
{
    IslandConfirmFlow &cards = *m_app.chat()->confirmFlow();
    if (!ChatTurnOrigins::isLocal(origin)) {
        cards.passOver(); // the last answer in the chat will be that to a remote user, and a "yes" may be about it
        return std::nullopt;
    }
    const QString card = m_app.chat()->islandConfirm().value_or(IslandConfirm()).id;
    const auto asking = std::ranges::find_if(
        m_questions, [&card](const auto &question) { return !card.isEmpty() && question->card() == card; });
    const std::shared_ptr<OpenQuestion> question = asking == m_questions.end() ? nullptr : *asking;
    const QString phrase = words.toLower().trimmed();
    const bool approves = Text::isAmong(phrase, approvePhrases);
    if (const auto outcome = cards.answerInWords(approves ? u"yes"_s : words, origin, saidAt)) {
        using enum ApproveCardOutcome;
        switch (*outcome) {
        case Granted: return Reply{{u"Approved, this once."_s, u"Approved."_s}, question};
        case Cancelled: return Reply{{u"I didn't run that."_s, u"Cancelled."_s}, question};
        case Blocked:
            return Reply{
                {u"Tap Yes on the card for terminal commands."_s, u"Terminal commands need the on-screen card."_s}};
        default: return Reply{{u"Timed out. I didn't run that."_s, u"That request timed out."_s}};
        }
    }
    if (Text::isAmong(phrase, revokePhrases)) {
        ToolApprovalGate::shared().revokeSession();
        return Reply{{u"Tool grant revoked — destructive actions will ask again."_s}};
    }
    if (approves) {
        return Reply{{cards.waitingCalls().isEmpty()
                          ? u"Nothing is waiting for approval. That phrase does not unlock tools."_s
                          : u"Click Yes on the card: words count only right after it has come."_s}};
    }
    return std::nullopt;
}

void ChatTurns::leaveTripUnlessMeant(const QString &words)
{
    ChatState &chat = *m_app.chat();
    if (!chat.chatInlinePrompt())
        return;
    const Utterance said(words, VessaPersonality::currentName());
    if (!TravelRequest::answersCard(said) && !TravelAssist::looksLikeTravelQuery(said))
        chat.setChatInlinePrompt({});
}

QCoro::Task<> ChatTurns::rerunTravelSearch()
{
    ChatState &chat = *m_app.chat();
    if (chat.isChatBusy())
        co_return m_app.activity()->setStatusMessage(u"I'm still answering the last request."_s);
    const std::stop_token stop = m_turn.renew();
    chat.setChatInlinePrompt({});
    m_app.island()->setIslandPane(IslandPane::Chat);
    m_answer = chat.openAnswer(ChatTurnOrigin::Unknown);
    chat.showProgress(u"Checking fares…"_s);

    const TravelAssist::HandleResult result = co_await TravelAssist::commitAndRecommend(stop);
    if (stop.stop_requested())
        co_return;
    chat.setLastToolsUsed(result.tools());
    rememberAnswer(result.answer.display, result.tools());
    m_answer.finish(result.answer);
    chat.setChatInlinePrompt(result.prompt);
    m_app.activity()->tellNews(TurnTexts::answered.toString());
}
