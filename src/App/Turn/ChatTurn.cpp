/*
 * Carries one question of the user to its finished answer, as a chain of coroutines that share the
 * app's state. `run` puts the question on show, awaits `answer`, makes a version for speech and
 * lets `finish` publish both. `answer` leaves the search to `find`, which tries the sources in a
 * fixed order: a question already open, a held call, a shortcut, then a new question to the brain.
 * After a wait the stop token is read again before shared state is touched, as the chat may have
 * moved on. `TurnMemory` holds what one turn leaves for the next.
 */
#include "App/Turn/ChatTurn.h"

#include "Agent/Digest/LongOutputDigest.h"
#include "Agent/Digest/LongOutputDigestPipeline.h"
#include "Agent/Intent/OrchestratorIntentPolicy.h"
#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Island/IslandState.h"
#include "App/Talk/TalkState.h"
#include "App/Turn/ChatTurns.h"
#include "App/Turn/HostHardwareReply.h"
#include "App/Turn/HudTurn.h"
#include "App/Turn/SpokenScheduleShortcut.h"
#include "App/Turn/TurnMemory.h"
#include "App/Turn/TurnTextPolicy.h"
#include "App/Turn/TurnTexts.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Notifications.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Settings/ToolSettings.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Persona/VessaPersonality.h"
#include "Voice/SpeechSanitizer.h"
#include "Voice/Talk/PhraseClarifyPolicy.h"

#include <QCoroTimer>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// The clock is read here and not in `run`, so the reported time also counts a wait between the
// two. App, memory and answer are kept as references and must outlive the coroutines.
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
    const Answer found = co_await answer();
    if (isStopped())
        co_return {};
    // The worker gets its own copy of the answer, so it shares nothing with this coroutine while
    // it runs.
    const QString spoken = co_await Background::ResultOf([found] { return SpeechSanitizer::sanitizeForSpeech(found); });
    // A stop during the sanitizing still has to win here, because `finish` closes the answer and
    // may speak it.
    co_return isStopped() ? ChatTurnResult() : finish(found, spoken);
}

void ChatTurn::begin()
{
    const TurnRequest &turn = m_request.turn;
    ChatState &chat = *m_app.chat();
    IslandState &island = *m_app.island();
    // Set before the island is opened below, and in force until `leaveChat` lifts it.
    island.suppressIslandExpandThisTurn(!m_request.expandIsland);
    std::optional<QUuid> question;
    // A request that brings an open question goes on with one already asked. It gets no second
    // user line, and `question` stays empty.
    if (!m_request.question) {
        question = chat.appendOrchestratorChat(OrchestratorChatMessage::Role::User,
                                               m_request.displayUserText.value_or(turn.userText),
                                               m_request.attachImagePaths, turn.origin);
        ChatTurns::recordQuestion(userWords(), turn.origin);
    }
    // Assigned into the caller's object, so the caller can still reach the open answer if this
    // turn is stopped half way.
    m_answer = chat.openAnswer(turn.origin, question);
    m_app.talk()->showTurnStatus(AgentStatus::Thinking);
    // Remembered for `finish`, which writes its own news only if this number has not changed by
    // then.
    m_formerNews = m_app.activity()->latestNews();
    showStatus(u"Thinking…"_s);

    if (m_request.expandIsland) {
        // A question may go on long after the user's yes: an island that was closed meanwhile stays closed.
        island.open(m_request.question ? IslandState::Opening::Progress : IslandState::Opening::Result,
                    IslandPane::Chat);
    }

    // Reads the flag and clears it in one step, so it counts for one turn. The turn that says
    // "skip summary" reads false here and sets the flag later, in `find`; the next turn then reads
    // true and leaves the flag false.
    m_skipsDigest = std::exchange(m_memory.skipDigestOnce, false);
    // Without this, `finish` would hand out the verdict of an earlier turn as the verdict on this
    // one.
    m_memory.lastWorkVerification.reset();
}

// Settles what the answer asks of the user and makes sure that something is shown. It works
// without `begin`, since a spoken turn calls it directly.
QCoro::Task<TurnAnswer> ChatTurn::answer()
{
    Answer found = co_await find();
    if (isStopped())
        co_return {};
    // A card may have come meanwhile, for another question. Its own then stands last, as a "yes" will be for the card.
    const auto card = m_app.chat()->confirmFlow()->cardForWords(m_request.turn.origin);
    // Example: the answer asks "Send it?" while the card asks "Delete the file?". "Send it?" moves
    // to the end of `below`, and "Delete the file?" becomes the question. If both ask the same,
    // nothing moves, or the question would be there twice.
    if (card && card->question != found.question) {
        if (!found.question.isEmpty())
            found.below = QString(found.below + "\n\n"_L1 + found.question).trimmed();
        found.question = card->question;
    }
    // Comes after the swap above, so that the prefix lands on the question that a yes will really
    // answer. A question without any display text needs no such warning.
    if (!found.question.isEmpty() && !found.display.isEmpty()) // the brain may have told it as if it were done
        found.question.prepend(u"This waits for your Yes: "_s);
    // `all_of` is true for an empty range, so no text at all counts as empty, just like "..." or a
    // lone "…".
    if (std::ranges::all_of(found.shown(), [](QChar c) { return c.isSpace() || c == u'.' || c == u'…'; }))
        found = {u"I caught that, but the brain returned empty — try again?"_s};
    co_return found;
}

// Picks the source of the answer; the first that fits wins. Only answers that come through
// `answerOf` can be digested or marked for a verifier, while held calls and shortcuts return
// theirs as they are.
QCoro::Task<ChatTurn::Answer> ChatTurn::find()
{
    // Cleared first, so that tools and skill of the turn before are not taken for those of this
    // one.
    m_app.chat()->setLastToolsUsed({});
    m_memory.lastHandsSkillId.reset();
    // The words of such a question were routed when it was first asked, so they must not be tried
    // as a reply to a held call or as a shortcut.
    if (m_request.question)
        co_return co_await answerOf(m_request.question);
    const QString words = userWords();
    ChatTurns &turns = m_app.chat()->turns();
    turns.leaveTripUnlessMeant(words);
    // Comes before the shortcuts and the brain, for which a bare "yes" would be a new question.
    // The reply holds either a question that now runs on and has to be awaited, or a finished
    // answer.
    if (const auto reply = turns.answerHeldCall(words, m_request.turn.origin, m_request.saidAt)) {
        if (reply->question)
            co_return co_await answerOf(reply->question);
        co_return reply->answer;
    }
    // The persona's name is read here, before the work goes to the background, and travels along
    // as a copy.
    m_request.turn.said = co_await Background::ResultOf(
        [words, name = VessaPersonality::currentName()] { return Utterance(words, name); });
    if (isStopped())
        co_return {};
    // A quick check that spares other words the waits of the shortcut search.
    if (OrchestratorIntentPolicy::mayBeShortcut(words)) {
        const auto shortcut = co_await answerByShortcut(m_request.turn.said);
        if (isStopped())
            co_return {};
        if (shortcut)
            co_return *shortcut;
    }
    // Only after the shortcuts, which thus see the turn as it came in. The grounded turn replaces
    // the request's own, so later steps work with it too.
    if (m_request.isFromHud) {
        m_request.turn = co_await HudTurn::grounded(&m_app, m_request.turn, m_stop);
        if (isStopped())
            co_return {};
    }
    co_return co_await answerOf(turns.ask(m_request.turn));
}

/// "Show full details", "verify your answer" and the like, which need no brain to find their answer; none for other words.
QCoro::Task<std::optional<TurnAnswer>> ChatTurn::answerByShortcut(Utterance said)
{
    const bool hasTalkBefore = !m_app.chat()->chatBeforeQuestion().isEmpty();
    const QDateTime saidAt = m_request.saidAt.value_or(Platform::current().clock->now());
    const auto scheduled = co_await handleSpokenScheduleShortcut(m_request.turn, saidAt, hasTalkBefore, m_stop);
    // After a stop this value means nothing; `find` checks for the stop before it looks at it.
    if (isStopped() || scheduled)
        co_return scheduled;
    if (m_request.turn.fromVoice && BrillhavenSettings::phraseClarifyEnabled()) {
        if (const auto question = PhraseClarifyPolicy::question(userWords()))
            co_return *question;
    }
    // With pictures attached, "it" or "this" may well mean a picture and not the last answer, so
    // the shortcuts below stay out.
    if (!m_request.attachImagePaths.isEmpty())
        co_return std::nullopt;
    const QString last = m_app.chat()->lastFullAssistantOutput();
    // The lambda works on copies of `said` and `last` and does not use the turn itself. The digest
    // is built only if there is a command and the last answer is long; otherwise it is empty, and
    // `hasEntries` can be asked in either case.
    const auto [asksForHardware, command, isLastLong, digest, asksToVerify] = co_await Background::ResultOf([=] {
        const int words = BrillhavenSettings::digestWordThreshold(),
                  characters = BrillhavenSettings::digestCharThreshold();
        const auto command = DigestWalkthroughCommands::parse(said);
        const bool isLong = command && LongOutputDigest::isLong(last, words, characters);
        return std::tuple(TurnTextPolicy::looksLikeHostHardwareQuery(said), command, isLong,
                          isLong ? LongOutputDigest::build(last, words, characters) : OutputDigest(),
                          WorkVerifier::isAboutLastAnswer(said));
    });
    if (isStopped())
        co_return std::nullopt;
    if (asksForHardware)
        co_return co_await refreshAndRememberHostHardware();
    // "It" may be the file that a short answer names, and over a window what that shows.
    using enum DigestWalkthroughCommand;
    // An empty optional equals no command, so this is false if none was recognized.
    const bool wantsAll = command == ReadFull || command == ShowFull;
    // Skipping needs no earlier answer. Reading or showing in full needs a long one, and the other
    // commands need a digest with entries. From the HUD only `ReadFull` and `SkipSummary` get
    // through: "show full" said there goes on to the brain, even after a long answer.
    if (command == SkipSummary
        || (command && (wantsAll ? isLastLong : digest.hasEntries()) && (!m_request.isFromHud || command == ReadFull)))
        co_return co_await handleDigestWalkthroughCommand(*command, digest);
    if (!m_request.isFromHud && asksToVerify)
        co_return co_await runVerifyLastAnswerTurn();
    co_return std::nullopt;
}

// Waits for the next reply to a question, which need not be its last, and decides whether a
// verifier should look at it.
QCoro::Task<ChatTurn::Answer> ChatTurn::answerOf(std::shared_ptr<OpenQuestion> question)
{
    const auto [reply, isLast] = co_await question->next(m_answer.line(), m_stop);
    if (isStopped())
        co_return {};
    // The coroutine holds the shared pointer by value, so this reference stays valid over the
    // waits below.
    const TurnRequest &asked = question->request;
    m_tools = question->toolsUsed();
    if (isLast)
        m_app.chat()->turns().rememberAnswer(reply.display, m_tools, m_memory.lastHandsSkillId);
    // An interim reply is neither judged nor digested. A spoken turn gets its reply plain, as it
    // does the showing itself.
    if (!isLast || m_request.turn.fromVoice)
        co_return reply;
    if (!m_app.chat()->islandConfirm() && !asked.isolateOrchestratorHistory && !reply.isFailure) {
        // Taken from the reply before it is digested, so the verifier judges the whole text and
        // not its summary.
        const WorkVerifier::Work work{asked.userText, reply.display, m_tools, m_memory.lastHandsSkillId,
                                      asked.intentSourceText.value_or(asked.userText)};
        const auto [isDue, wasAsked] = co_await Background::ResultOf([work] {
            return std::pair(WorkVerifier::shouldAutoVerify(work), WorkVerifier::userAskedToVerify(*work.ownWords));
        });
        if (isStopped())
            co_return {};
        // `applyWorkVerificationIfNeeded` does nothing unless this is set.
        if (isDue)
            m_work = work;
        m_wasAskedToVerify = isDue && wasAsked;
    }
    co_return co_await presentAssistantReply(reply);
}

// Whether the chat is in sight is read here, before the work goes to the background, which then
// needs only the copied options.
QCoro::Task<ChatTurn::Answer> ChatTurn::presentAssistantReply(Answer answer)
{
    const bool isInSight = m_app.island()->showsChat() || m_app.companion()->hud()->isExpanded();
    const LongOutputDigestPipeline::Options options{.skipDigest = m_skipsDigest,
                                                    .isBeingRead = isInSight && m_app.chat()->showsOpenAnswer()};
    co_return co_await Background::ResultOf(
        [answer, options] { return LongOutputDigestPipeline::present(answer, options); });
}

// Publishes the answer and gives the chat back. It runs without a wait, so no other turn can come
// in between its steps.
ChatTurnResult ChatTurn::finish(const Answer &answer, const QString &spoken)
{
    const TurnRequest &turn = m_request.turn;
    ChatTurns::recordAnswer(answer, turn.origin);
    if (m_app.activity()->latestNews() == m_formerNews) // else the status line already says what came of the turn
        m_app.activity()->tellNews(TurnTexts::answered.toString());

    // Set only if this turn itself was a request to verify the last answer, since `begin` has
    // cleared it. A verdict on this turn's own answer comes later and is put into the result then.
    const auto &verdict = m_memory.lastWorkVerification;
    const ChatTurnResult result{.display = answer.shown(),
                                .spoken = spoken,
                                .ms = elapsedMs(),
                                .model = turn.brain.model,
                                .tools = m_tools,
                                .verification = verdict ? std::optional(verdict->jsonObject()) : std::nullopt};
    leaveChat(m_app);
    m_answer.finish(answer);
    if (!m_app.companion()->hud()->isExpanded()) // the bubble shows the card itself
        m_app.island()->open(IslandState::Opening::Question);
    // Read after `open`, which may have changed it.
    const bool isInView = m_app.island()->isExpanded() || m_app.companion()->hud()->isExpanded();
    // Typed here and out of view gives a notification, and nothing is spoken. Typed here and in
    // view gives neither, as the user can read it; a turn by voice or from the HUD is then spoken.
    if (turn.origin == ChatTurnOrigin::LocalTyping && !isInView)
        notify(spoken);
    else if (turn.fromVoice || m_request.isFromHud)
        m_app.talk()->speakShownReply(spoken);
    return result;
}

/// The user has closed the island meanwhile.
void ChatTurn::notify(const QString &answer) const
{
    constexpr qsizetype longestBody = 200;
    Platform::current().notifications->post({.identifier = u"bh.answer"_s,
                                             .title = u"Brillhaven · "_s + Text::clippedLine(userWords(), 60),
                                             .body = Text::clipped(answer, longestBody)});
}

// Static, so it can also be called when no turn object is at hand. The open answer is left as it
// is.
void ChatTurn::leaveChat(AppState &app)
{
    app.island()->suppressIslandExpandThisTurn(false);
    app.talk()->showTurnStatus(AgentStatus::Idle);
    app.talk()->setAvatarAnim(u"idle_loop"_s);
}

qint64 ChatTurn::elapsedMs() const
{
    return (Platform::current().clock->elapsed() - m_start).count();
}

// The first of three that is set wins: the source text, the displayed text, the text for the
// brain. An optional that holds an empty string counts as set.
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
