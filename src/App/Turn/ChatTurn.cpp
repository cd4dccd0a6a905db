#include "App/Turn/ChatTurn.h"

#include "Agent/Digest/LongOutputDigestPipeline.h"
#include "Agent/Intent/OrchestratorIntentPolicy.h"
#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Island/IslandState.h"
#include "App/Presence/Presence.h"
#include "App/Turn/ChatTurns.h"
#include "App/Turn/HostHardwareReply.h"
#include "App/Turn/HudTurn.h"
#include "App/Turn/OrchestratorTurn.h"
#include "App/Turn/SpokenScheduleShortcut.h"
#include "App/Turn/TurnMemory.h"
#include "App/Turn/TurnTextPolicy.h"
#include "App/Turn/TurnTexts.h"
#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Voice/Persona/VessaPersonality.h"
#include "Voice/SpeechSanitizer.h"

#include <QCoroTimer>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

ChatTurn::ChatTurn(AppState &app, TurnMemory &memory, OpenAnswer &answer, ChatTurnRequest request, std::stop_token stop)
    : m_app(app),
      m_memory(memory),
      m_answer(answer),
      m_request(std::move(request)),
      m_stop(std::move(stop)),
      m_start(Platform::current().clock->elapsed())
{
}

QCoro::Task<ChatTurnResult> ChatTurn::run()
{
    begin();
    co_await QCoro::sleepFor(0ms); // or showing the question and routing it would hold up the main thread in one go
    if (isStopped())
        co_return {};
    Answer found = co_await answer();
    if (isStopped())
        co_return {};
    if (std::ranges::all_of(found.shown(), [](QChar c) { return c.isSpace() || c == u'.' || c == u'…'; }))
        found = {u"I caught that, but the brain returned empty — try again?"_s};
    const QString spoken = co_await Background::ResultOf([found] { return SpeechSanitizer::sanitizeForSpeech(found); });
    co_return isStopped() ? ChatTurnResult() : finish(found, spoken);
}

void ChatTurn::begin()
{
    const TurnRequest &turn = m_request.turn;
    ChatState &chat = *m_app.chat();
    IslandState &island = *m_app.island();
    island.suppressIslandExpandThisTurn(!m_request.expandIsland);
    std::optional<QUuid> question;
    if (!m_request.isToolRetry) {
        question = chat.appendOrchestratorChat(OrchestratorChatMessage::Role::User,
                                               m_request.displayUserText.value_or(turn.userText),
                                               m_request.attachImagePaths, turn.origin);
        ChatTurns::recordQuestion(userWords(), turn.origin);
    }
    m_answer = chat.openAnswer(turn.origin, question);
    m_app.presence()->showTurnStatus(AgentStatus::Thinking);
    m_formerNews = m_app.activity()->latestNews();
    showStatus(m_request.isToolRetry ? u"Retrying with tools unlocked…"_s : u"Thinking…"_s);

    if (m_request.expandIsland) {
        // A retry may begin long after its yes: an island that was closed meanwhile stays closed.
        island.open(m_request.isToolRetry ? IslandState::Opening::Progress : IslandState::Opening::Result,
                    IslandPane::Chat);
    }

    chat.setLastToolsUsed({});
    m_skipsDigest = std::exchange(m_memory.skipDigestOnce, false);
    m_memory.lastWorkVerification.reset();
    m_memory.lastHandsSkillId.reset();
}

QCoro::Task<ChatTurn::Answer> ChatTurn::answer()
{
    const QString words = userWords();
    m_app.chat()->turns().leaveTripUnlessMeant(words);
    if (!m_request.isToolRetry) { // a yes that is asked again was meant for an earlier question
        if (const auto reply = m_app.chat()->turns().answerHeldCall(words, m_request.turn.origin))
            co_return *reply;
    }
    const bool mayBeCommand = OrchestratorIntentPolicy::mayBeShortcut(words);
    if (mayBeCommand && !m_request.isToolRetry) {
        const auto reply = co_await handleSpokenScheduleShortcut(words, m_request.turn.origin, m_stop);
        if (isStopped())
            co_return {};
        if (reply)
            co_return *reply;
    }
    if (m_request.isFromHud && !m_request.isToolRetry) {
        m_request.turn = co_await HudTurn::grounded(&m_app, m_request.turn, m_stop);
        if (isStopped())
            co_return {};
    }
    if (mayBeCommand) {
        const auto shortcut = co_await answerByShortcut();
        if (isStopped())
            co_return {};
        if (shortcut)
            co_return *shortcut;
    }
    co_return co_await askOrchestrator();
}

QCoro::Task<std::optional<TurnAnswer>> ChatTurn::answerByShortcut()
{
    if (!m_request.attachImagePaths.isEmpty())
        co_return std::nullopt;
    const QString words = userWords(), name = VessaPersonality::currentName();
    const auto [asksForHardware, command, asksToVerify] = co_await Background::ResultOf([=] {
        const Utterance said(words, name);
        return std::tuple(TurnTextPolicy::looksLikeHostHardwareQuery(said), DigestWalkthroughCommands::parse(said),
                          WorkVerifier::isAboutLastAnswer(said));
    });
    if (isStopped())
        co_return std::nullopt;
    if (asksForHardware)
        co_return co_await refreshAndRememberHostHardware();
    // Over a window, "this" and "it" are what it shows. Only an answer can be expanded.
    const bool isAboutWindow = m_request.isFromHud || m_request.turn.isolateOrchestratorHistory;
    using enum DigestWalkthroughCommand;
    if (command && (!isAboutWindow || command == ReadFull || command == ShowFull))
        co_return co_await handleDigestWalkthroughCommand(*command);
    if (!isAboutWindow && asksToVerify)
        co_return co_await runVerifyLastAnswerTurn();
    co_return std::nullopt;
}

QCoro::Task<ChatTurn::Answer> ChatTurn::askOrchestrator()
{
    const Answer reply = co_await OrchestratorTurn::runOrchestratorTurn(&m_app, m_request.turn, m_stop);
    if (isStopped())
        co_return {};
    m_memory.lastCompletedTools = m_app.chat()->lastToolsUsed();
    m_memory.lastCompletedSkillId = m_memory.lastHandsSkillId;
    if (!m_request.turn.isolateOrchestratorHistory && !reply.isFailure) {
        const WorkVerifier::Work work{m_request.turn.userText, reply.display, m_memory.lastCompletedTools,
                                      m_memory.lastCompletedSkillId, userWords()};
        const auto [isDue, wasAsked] = co_await Background::ResultOf([work] {
            return std::pair(WorkVerifier::shouldAutoVerify(work), WorkVerifier::userAskedToVerify(*work.ownWords));
        });
        if (isStopped())
            co_return {};
        if (isDue)
            m_work = work;
        m_wasAskedToVerify = isDue && wasAsked;
    }
    co_return co_await presentAssistantReply(reply);
}

QCoro::Task<ChatTurn::Answer> ChatTurn::presentAssistantReply(Answer answer)
{
    const auto presentation = co_await Background::ResultOf([answer, skipDigest = m_skipsDigest] {
        return LongOutputDigestPipeline::present(answer, {.skipDigest = skipDigest});
    });
    if (isStopped())
        co_return {};
    m_app.chat()->setLastFullAssistantOutput(answer.display);
    m_memory.lastOutputDigest = presentation.digest;
    co_return presentation.answer;
}

ChatTurnResult ChatTurn::finish(const Answer &answer, const QString &spoken)
{
    const TurnRequest &turn = m_request.turn;
    ChatTurns::recordAnswer(answer, turn.origin);
    if (m_app.activity()->latestNews() == m_formerNews) // or it says already what came of the turn
        m_app.activity()->tellNews(TurnTexts::answered.toString());

    const auto &verdict = m_memory.lastWorkVerification;
    const ChatTurnResult result{.display = answer.shown(),
                                .spoken = spoken,
                                .ms = elapsedMs(),
                                .model = turn.brain.model,
                                .tools = m_app.chat()->lastToolsUsed(),
                                .verification = verdict ? std::optional(verdict->jsonObject()) : std::nullopt};
    leaveChat(m_app);
    m_answer.finish(answer);
    if (!m_app.companion()->hud()->isExpanded()) // the bubble shows the card itself
        m_app.island()->open(IslandState::Opening::Question);
    if (turn.fromVoice || m_request.isFromHud)
        m_app.presence()->speakShownReply(spoken);
    return result;
}

void ChatTurn::leaveChat(AppState &app)
{
    app.island()->suppressIslandExpandThisTurn(false);
    app.presence()->showTurnStatus(AgentStatus::Idle);
    app.presence()->setAvatarAnim(u"idle_loop"_s);
}

qint64 ChatTurn::elapsedMs() const
{
    return (Platform::current().clock->elapsed() - m_start).count();
}

QString ChatTurn::userWords() const
{
    return m_request.turn.intentSourceText.value_or(m_request.displayUserText.value_or(m_request.turn.userText));
}

void ChatTurn::showStatus(const QString &line) const
{
    m_app.chat()->showProgress(line);
}

void ChatTurn::note(const QString &title, const QString &detail) const
{
    m_app.activity()->pushActivity(ActivityKind::Assistant, title, detail);
}
