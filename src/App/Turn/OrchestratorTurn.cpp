/*
 * Runs one request from its text to its answer. Turns about an underlay leave run() early, with
 * nothing but their evidence. For the others run() gathers chat history, pictures, the sessions'
 * brief and the intent into members, which the answering methods then read, so it has to come
 * before them. After that pictures go to the tool loop, a matching skill takes the request, and
 * the rest follows the route chosen from the intent. The app may be gone after a co_await, so
 * isStopped() is asked before m_app is touched again.
 */
#include "App/Turn/OrchestratorTurn.h"

#include "Agent/Intent/OrchestratorIntentPolicy.h"
#include "Agent/Underlay/UnderlayReplies.h"
#include "Agent/Verifier/WorkVerifier.h"
#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Sessions/IslandHotBriefCache.h"
#include "App/Sessions/SessionsState.h"
#include "App/Turn/ChatHistoryPolicy.h"
#include "App/Turn/ChatTurns.h"
#include "App/Turn/TurnMemory.h"
#include "App/Turn/TurnTexts.h"
#include "Browser/Page/HudBrowserGrounding.h"
#include "Channels/ChatTurnOriginPolicy.h"
#include "Desktop/MacActionLog.h"
#include "Errands/Travel/TravelBriefStore.h"
#include "Hands/HandsRuntime.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Sessions/Briefs/HudSessionAsk.h"
#include "Settings/BrainSettings.h"
#include "Voice/Brains/BrainTraits.h"
#include "Voice/Brains/ChatCompletionsClient.h"
#include "Voice/Persona/VessaPersonality.h"
#include "Voice/Talk/VoiceThreadStore.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// Pictures that can't be loaded are left out, so the result may be shorter than `paths`. run()
// compares the two sizes to notice a lost picture.
static QList<BrainImage> loadImages(const QStringList &paths)
{
    QList<BrainImage> images;
    for (const QString &path : paths) {
        if (const auto image = BrainImage::load(path))
            images << *image;
    }
    return images;
}

/// Only if it belongs to the conversation that is under way, and not to one of this morning.
static QString questionBefore(const QList<OrchestratorChatMessage> &chat)
{
    // At 10:00 a question from 9:31 still counts and one from 9:29 does not. Only the user's
    // latest line is looked at: if that is too old, or there is none, the result is empty.
    const QDateTime talkStart = Platform::current().clock->now().addSecs(-30 * 60);
    const auto line = std::find_if(chat.crbegin(), chat.crend(), [](const OrchestratorChatMessage &line) {
        return line.role == OrchestratorChatMessage::Role::User;
    });
    return line == chat.crend() || line->at < talkStart ? QString() : line->text;
}

// m_request refers into the question and m_said into m_request, so the order of the members
// matters. m_question shares ownership and keeps both references valid for as long as the turn
// lives.
OrchestratorTurn::OrchestratorTurn(AppState &app, std::shared_ptr<OpenQuestion> question)
    : m_app(app),
      m_question(std::move(question)),
      m_request(m_question->request),
      m_stop(m_question->token()),
      m_start(Platform::current().clock->elapsed()),
      m_said(m_request.said)
{
}

QCoro::Task<TurnAnswer> OrchestratorTurn::runOrchestratorTurn(AppState *app, std::shared_ptr<OpenQuestion> question)
{
    // The turn lives in this coroutine's frame. run() and the methods it awaits use its members
    // across their pauses, so it must not end before they do.
    OrchestratorTurn turn(*app, std::move(question));
    TurnAnswer answer = co_await turn.run();
    answer.display = WorkVerifier::stripChatBlock(answer.display); // only a verifier gives verdicts
    co_return answer;
}

static QStringList otherPrograms()
{
    QStringList names;
    // A program with three windows is named three times. Vessa's own windows are skipped, so they
    // don't count as another program in the classification.
    for (const DesktopWindow &window : Platform::current().windows->all()) {
        if (window.ownerPid != QCoreApplication::applicationPid())
            names << window.ownerName;
    }
    return names;
}

OrchestratorTurn::Reply OrchestratorTurn::run()
{
    const QString &text = m_request.userText;
    VoiceThreadStore &thread = VoiceThreadStore::shared();
    thread.rotateIfNeeded(Platform::current().clock->now());
    const auto handoff = thread.takePendingHandoff();

    // The marker is looked for in ownWords(). If intentSourceText is set, the same words within
    // the evidence of userText don't send the turn this way.
    if (m_request.browserUnderlayTurn || ownWords().contains("Underlay window evidence:"_L1))
        co_return co_await answerFromPage();
    if (m_request.sessionUnderlayTurn || ownWords().contains("[Floating Vessa underlay"_L1))
        co_return co_await answerFromSession();

    TurnMemory &memory = m_app.chat()->turns().memory();
    ChatHistoryPolicy::Chat chat;
    // An isolated turn keeps `chat` empty: it sees no earlier lines, has no question before it and
    // takes no pictures from the chat.
    if (!m_request.isolateOrchestratorHistory) {
        const int window = co_await BrainTraits::windowOf(m_request.brain, m_stop);
        if (isStopped())
            co_return {};
        chat = {thread.earlierTurns(), m_app.chat()->chatBeforeQuestion(), memory.historyCut, window};
    }
    const TravelBrief trip = TravelBriefStore::shared().snapshot();
    // Long answers and a pasted file take too long to go through between two frames.
    const QStringList pictures = m_request.isolateOrchestratorHistory
        ? QStringList()
        : ChatHistoryPolicy::imagePathsOf(m_app.chat()->orchestratorChat(), text);
    m_hotBrief = hotBriefCache().refreshIfStale(20s, u"orchestrator-turn");
    QStringList projects;
    for (const auto &session : m_hotBrief.sessions)
        projects << session.name;
    const QString before = questionBefore(chat.lines);
    ChatHistoryPolicy::History history;
    // The work on the other thread gets copies, with m_said and m_hotBrief copied by name, so it
    // doesn't reach into the turn. The results are put into the members after the co_await, back
    // in run().
    std::tie(history, m_images, m_intent, m_projectsOnDesktop, m_isHotBriefThin) =
        co_await Background::ResultOf([=, said = m_said, brief = m_hotBrief] {
            return std::tuple(ChatHistoryPolicy::orchestratorChatHistoryForLLM(chat, text, loadImages),
                              loadImages(pictures),
                              OrchestratorIntentPolicy::classify(said, {trip, projects, before, otherPrograms()}),
                              SkillContext::projectsOnDesktop(), brief.isThin(said.said()));
        });
    if (isStopped())
        co_return {};
    // The cut goes back into the memory, from which the next turn passes it in with its chat. An
    // isolated turn had no history to cut and must leave the value alone.
    if (!m_request.isolateOrchestratorHistory)
        memory.historyCut = history.cut;
    m_prior = ChatHistoryPolicy::priorMessagesForTurn(history.messages, handoff);
    // Both changes have to follow the classification, which replaces m_intent as a whole. The
    // request can add the permission to act on the window, but not take away one that the
    // classification gave.
    if (m_request.hudSurfaceAct)
        m_intent = m_intent.withAction(ActionHint::Screen);
    m_intent.mayActOnWindow |= m_request.mayActOnWindow;
    m_isSuperFast = BrillhavenSettings::superFastMode();

    if (m_images.size() < pictures.size())
        co_return TurnAnswer{u"The picture can't be read any more, so I didn't ask about it. Take it again, please."_s};
    if (!m_images.isEmpty()) // no other way shows them to the brain
        co_return co_await runTools();
    // Text that may be someone else's, and requests from a restricted remote origin, don't get to
    // the skills. They go on to the route below.
    if (!m_intent.mayBeOthersText && !ChatTurnOrigins::isRemoteRestricted(m_request.origin)) {
        // The first time takes long: all phrases are compiled.
        m_skill = co_await Background::ResultOf(
            [context = skillContext(), hands = &HandsRuntime::shared()] { return hands->match(context); });
        if (isStopped())
            co_return {};
        if (m_skill)
            co_return co_await runHandsSkillTurn();
    }
    co_return co_await follow(
        OrchestratorIntentPolicy::route(m_intent, {.superFast = m_isSuperFast, .thinHotBrief = m_isHotBriefThin}));
}

OrchestratorTurn::Reply OrchestratorTurn::answerFromPage()
{
    showStatus(u"Reading underlay…"_s);
    const QString &asked = m_request.userText;
    const TurnAnswer reply = co_await RivuderoToolLoop::browserUnderlayReply(asked, beginAsking());
    if (isStopped())
        co_return {};
    TurnAnswer honest = reply;
    // A reply that passes unchanged, or a failure, leaves `honest` equal to `reply`. The
    // comparisons below therefore tell whether the check has replaced it.
    if (!reply.isFailure) // a failure says what to do about it, which is not on the page
        honest = co_await Background::ResultOf([=] { return HudBrowserGrounding::enforceHonesty(reply, asked); });
    if (isStopped())
        co_return {};
    if (honest != reply)
        note(u"HUD honesty"_s, u"rejected ungrounded browser reply"_s);
    note(VessaPersonality::currentName() + " (browser underlay)"_L1, u"evidence-only"_s);
    showDone(honest);
    log(u"[Orchestrator] browser-underlay-hud %1ms · dedicated path · no prior chat · honest=%2"_s.arg(elapsedMs())
            .arg(honest == reply ? "true"_L1 : "false"_L1));
    co_return honest;
}

// Like answerFromPage(), but the reply is shown as it came, without a comparison with the
// evidence.
OrchestratorTurn::Reply OrchestratorTurn::answerFromSession()
{
    showStatus(u"Reading session…"_s);
    const TurnAnswer reply = co_await RivuderoToolLoop::sessionUnderlayReply(m_request.userText, beginAsking());
    if (isStopped())
        co_return {};
    note(VessaPersonality::currentName() + " (session underlay)"_L1, u"evidence-only · no hands"_s);
    showDone(reply);
    log(u"[Orchestrator] session-underlay-hud %1ms · dedicated path · no hands/hot-brief"_s.arg(elapsedMs()));
    co_return reply;
}

qint64 OrchestratorTurn::elapsedMs() const
{
    return (Platform::current().clock->elapsed() - m_start).count();
}

IslandHotBriefCache &OrchestratorTurn::hotBriefCache() const
{
    return m_app.sessions()->hotBriefCache();
}

QString OrchestratorTurn::hotRender() const
{
    return m_hotBrief.renderForLLM(4200, Platform::current().clock->now());
}

RivuderoToolLoop::TurnScope OrchestratorTurn::beginAsking()
{
    ChatState *chat = m_app.chat();
    // The callbacks hold copies of what they need and not `this`, so they don't depend on the
    // turn's life. The chat is a plain pointer: the stop is asked about first, because the
    // question is stopped before the app ends.
    return {.brain = m_request.brain,
            .stop = m_stop,
            .onDelta =
                [chat, stop = m_stop](const QString &piece) {
                    if (!stop.stop_requested())
                        chat->appendStreamingAssistantDelta(piece);
                },
            .onRestart =
                [chat, stop = m_stop] {
                    if (!stop.stop_requested())
                        chat->emptyStreamingAssistant();
                },
            .isSpoken = m_request.fromVoice,
            .onChange =
                [app = &m_app, question = m_question](const QString &change) {
                    // noteChange() comes first and without a check, since it handles a change that
                    // came after the stop itself. The activity list gets the text split at the
                    // first colon with a space: "Saved: a: b" becomes the title "Saved" with the
                    // detail "a: b".
                    question->noteChange(change);
                    if (!question->isStopped()) // where a replaced file is kept stands only there
                        app->activity()->pushActivity(ActivityKind::Tool, change.section(u": "_s, 0, 0),
                                                      change.section(u": "_s, 1));
                },
            .onLook = [question = m_question](const QString &look) { question->noteLook(look); }};
}

void OrchestratorTurn::showStatus(const QString &line) const
{
    m_question->showProgress(line);
}

void OrchestratorTurn::showDone(const TurnAnswer &answer) const
{
    ActivityState &activity = *m_app.activity();
    // Failure is asked about first, so a failed voice turn gets the news line and not "Speaking…".
    if (answer.isFailure)
        activity.tellNews(u"No answer · the chat says why"_s);
    else if (m_request.fromVoice)
        showStatus(u"Speaking…"_s);
    else
        activity.tellNews(TurnTexts::answered.toString());
}

void OrchestratorTurn::note(const QString &title, const std::optional<QString> &detail) const
{
    m_app.activity()->pushActivity(ActivityKind::Voice, title, detail);
}

OrchestratorTrace OrchestratorTurn::trace(OrchestratorRoute route) const
{
    // Returned by value, so that runTools() and runHandsSkillTurn() can fill in further fields
    // before they emit it. toolsUsed holds just the latest few tools, as the question lists them.
    return {.route = route,
            .kinds = m_intent.kindLabels(),
            .actions = m_intent.actionLabels(),
            .superFast = m_isSuperFast,
            .thinHotBrief = m_isHotBriefThin,
            .toolsUsed = m_question->toolsUsed(),
            .engine = Cases::rawValue(BrillhavenSettings::orchestratorEngine()),
            .ms = elapsedMs(),
            .sttPreview = ownWords(),
            .fromVoice = m_request.fromVoice,
            .confidence = m_intent.confidence,
            .macActions = MacActionLog::drainTurnTokens()};
}

void OrchestratorTurn::finish(const TurnAnswer &answer, OrchestratorRoute route) const
{
    showDone(answer);
    OrchestratorTrace::emit(trace(route));
}
