#include "App/Talk/Realtime/RealtimeWiring.h"

#include "Agent/Tools/ToolExecution.h"
#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Talk/Realtime/RealtimeStatusMessagePolicy.h"
#include "App/Talk/TalkLevels.h"
#include "App/Talk/TalkState.h"
#include "App/Talk/TalkSurfaces.h"
#include "App/Talk/TalkTurn.h"
#include "App/Turn/ChatHistoryPolicy.h"
#include "App/Turn/ChatTurns.h"
#include "App/Turn/NotchContextBrief.h"
#include "App/Turn/ToolLoopBindings.h"
#include "Desktop/Control/ControlAim.h"
#include "Dictation/DictationController.h"
#include "Dictation/DictationSurfaces.h"
#include "Perf/PerfJourney.h"
#include "Platform/Background.h"
#include "Platform/Json.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Safety/UntrustedContent.h"
#include "Settings/ToolSettings.h"
#include "Tools/BrainTool.h"
#include "Voice/Hearing/SpeechActivityGate.h"
#include "Voice/Speaking/AnnouncementSpeaker.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using State = GPTRealtimeSession::State;
using Line = OrchestratorChatMessage;
using Preview = DictationController::Preview;
using RivuderoToolLoop::Host;

// The model speaks and calls tools at once, while what the user says is transcribed beside it: late, and not always in
// order. So his words are kept with the card that he saw as he spoke (`m_said`), and answer only that one. A call that
// needs a yes is answered at once with "held", as the model can't wait; after the yes the session makes it again, and
// finds the yes in `m_approved`. Steps in a window run one after the other: a button may send off what those before it
// fill in.

constexpr struct
{
    State state;
    std::optional<bool> isListening;
    AgentStatus status;
    QStringView expression;
    SpeechGateCommand gate;
} looks[] = {
    {State::Idle, false, AgentStatus::Idle, u"lifecycle:end", SpeechGateCommand::EnterIdle},
    {State::Connecting, {}, AgentStatus::Thinking, u"lifecycle:start", SpeechGateCommand::EndSpeakingTowardIdle},
    {State::Listening, true, AgentStatus::Listening, u"listening", SpeechGateCommand::EnterListening},
    {State::Thinking, {}, AgentStatus::Thinking, u"tool:start", SpeechGateCommand::EndSpeakingTowardIdle},
    {State::Speaking, {}, AgentStatus::Speaking, u"assistant:delta", SpeechGateCommand::EnterSpeaking},
    {State::Error, false, AgentStatus::Error, u"error", SpeechGateCommand::EnterIdle},
};

RealtimeWiring::RealtimeWiring(AppState &app) : m_app(app), m_session(app.talk()->realtime())
{
    wireRealtimeSessionCallbacks();
    wireRealtimeToolCallbacks();
    m_lastStep.fulfil(true);
    connect(&DictationController::shared(), &DictationController::phaseChanged, this, [this] { followOtherSpeech(); });
    connect(app.talk(), &TalkState::talkFlagsChanged, this, [this] { followOtherSpeech(); });
}

void RealtimeWiring::followOtherSpeech()
{
    m_session.setIsDeaf(m_app.talk()->announcer().state() == AnnouncementSpeaker::State::Speaking
                        || m_app.talk()->isRecordingHeldTalk()
                        || DictationController::shared().phase() == DictationPhase::Recording);
}

void RealtimeWiring::wireRealtimeSessionCallbacks()
{
    TalkState *talk = m_app.talk();
    m_session.onStateChange = [this](State state) { applyRealtimeConnectionState(state); };
    m_session.onStatusMessage = [this](const QString &line) { applyRealtimeStatusMessage(line); };
    m_session.onAudioLevel = [talk](float level) { talk->levels().applySpeechLipLevel(level); };
    m_session.onMicLevel = [talk](float level) { talk->levels().applyMicLevel(level); };
    m_session.onUserTurnEnded = [this] {
        m_isTurnOpen = true;
        m_read = ToolApprovalPolicy::Read::Nothing;
        m_filledIn.clear();
    };
    m_session.onUserWordsHeard = [this](const QString &item) {
        KeyFocus::shared().noteRequest();
        m_said.append({item, Platform::current().clock->now(), shownCard()});
    };
    m_session.onUserTranscript = [talk](const QString &text) {
        talk->turn().ingestPartialTranscript(text);
        DictationController::shared().setTalkPreview(text, Preview::Active);
    };
    m_session.onUserTranscriptFinal = [this](const QString &text, const QString &item) {
        ingestFinalRealtimeUserTranscript(text, item);
    };
    m_session.onAssistantTranscript = [talk](const QString &text) { talk->setReplyText(text); };
    m_session.onAssistantTranscriptFinal = [this](const QString &text) { showAnswer(text); };
    m_session.onAnswerFailed = [this](const QString &why) {
        m_app.chat()->appendOrchestratorChat(Line::Role::System, why);
    };
    m_session.onTurnFinished = [this] {
        closeTurn();
        const bool isOpen = m_session.conversationMode() == GPTRealtimeSession::ConversationMode::FullDuplex;
        if (!isOpen)
            m_app.talk()->closeIslandAfterAnswer();
    };
}

void RealtimeWiring::applyRealtimeConnectionState(State state)
{
    TalkState &talk = *m_app.talk();
    ActivityState &activity = *m_app.activity();
    if (!m_session.isLive()) {
        m_isTurnOpen = m_isQuestionWritten = false;
        talk.turn().abandon(); // also after the answer, a transcript may be half written
        m_approved.clear();
        m_form.reset();
        for (const QString &card : std::exchange(m_cards, {}))
            m_app.chat()->confirmFlow()->withdraw(card);
        m_said.clear();
        m_considered = 0;
        m_wait.cancel();
    }
    // While it speaks, a press ends the answer and listens, without asking first.
    if (state == State::Speaking || state == State::Thinking)
        talk.setPttAnswerReady(state == State::Speaking);
    for (const auto &look : looks) {
        if (look.state != state)
            continue;
        if (look.isListening)
            talk.setIsListening(*look.isListening);
        talk.setStatus(look.status == AgentStatus::Idle ? talk.restingStatus() : look.status);
        talk.setExpressionEvent(look.expression.toString());
        talk.speechActivityGate().apply(look.gate);
    }
    if (state == State::Connecting)
        activity.pushActivity(ActivityKind::Lifecycle, u"Connecting Realtime"_s);
    else if (state == State::Error)
        activity.pushActivity(ActivityKind::Error, u"GPT Realtime failed"_s, activity.statusMessage());
    talk.settleSessionLine();
}

void RealtimeWiring::applyRealtimeStatusMessage(const QString &message)
{
    if (RealtimeStatusMessagePolicy::ignoresMicTelemetry(message, m_app.talk()->status()))
        return;
    m_app.talk()->showSessionLine(message);
    if (m_session.state() == State::Error)
        TalkSurfaces::explain(m_app, message);
    if (RealtimeStatusMessagePolicy::recordsFailure(message))
        m_app.activity()->pushActivity(ActivityKind::Error, u"Realtime"_s, message);
}

void RealtimeWiring::ingestFinalRealtimeUserTranscript(const QString &text, const QString &item)
{
    if (text.isEmpty()) { // it was a noise
        noteAnswer(item, {});
        return;
    }
    PerfJourney::begin(PerfJourney::ID::TranscriptInsert, PerfJourney::OpenPolicy::Restart);
    m_known << text.trimmed();
    TalkState &talk = *m_app.talk();
    const auto known = std::ranges::find(m_said, item, &Words::item);
    const Words words = known == m_said.end() ? Words{item, Platform::current().clock->now(), shownCard()} : *known;
    const bool isOlder = !m_said.isEmpty() && m_said.constLast().item != item;
    const bool isInterrupted = m_isTurnOpen && m_session.state() == State::Listening;
    const bool isCancelled = isInterrupted && !m_session.isUserSpeaking(); // else the user speaks on after a pause
    DictationWizard &wizard = DictationController::shared().wizard();
    const bool isDrill = wizard.isTalkConfirmDrillActive();
    if (isDrill)
        wizard.ingestTalkDrillTranscript(text);
    if (m_isTurnOpen && !isInterrupted && !isOlder) {
        if (std::exchange(m_isQuestionWritten, true)) // tools are still at work for what was said before
            talk.turn().abandon();
        talk.turn().finalizePTTUserTranscript(isDrill ? QString() : text);
    } else {
        if (!isOlder)
            talk.turn().abandon();
        insertUserLine(text.trimmed(), words.at);
    }
    DictationController::shared().setTalkPreview(text, Preview::Inactive);
    if (isCancelled || !talk.sleepIfAsked(text))
        noteAnswer(item, isCancelled ? QString() : text);
    PerfJourney::end(PerfJourney::ID::TranscriptInsert);
}

void RealtimeWiring::noteAnswer(const QString &item, const QString &text)
{
    const auto words = std::ranges::find(m_said, item, &Words::item);
    if (words != m_said.end())
        words->answer = text;
    Q_EMIT wordsKnown();
    answerCards();
}

/// A short yes may be transcribed after the longer words behind it, but it was said first.
void RealtimeWiring::answerCards()
{
    constexpr auto patience = 5s;
    Clock &clock = *Platform::current().clock;
    m_wait.cancel();
    while (m_considered < m_said.size()) {
        const Words words = m_said[m_considered];
        // The model hears a yes before it is transcribed, and may have put another call on the card since.
        const bool isForCard = words.shownCard == shownCard();
        if (isForCard && !words.shownCard.isEmpty() && !words.answer && words.at.addDuration(patience) > clock.now())
            return m_wait.start(clock, patience, [this] { answerCards(); });
        ++m_considered;
        const QString said = words.answer.value_or(QString());
        const bool isRequest = IslandConfirmPolicy::speechDecision(said) == IslandConfirmPolicy::Speech::None;
        if ((isForCard || isRequest) && !said.isEmpty())
            m_app.chat()->turns().answerHeldCall(said, ChatTurnOrigin::LocalVoice, words.at);
    }
}

/// The server transcribes beside answering, so the question may be written down after its answer.
void RealtimeWiring::insertUserLine(const QString &text, const QDateTime &at)
{
    if (text.isEmpty())
        return;
    QList<Line> lines = m_app.chat()->orchestratorChat();
    const auto next = std::ranges::find_if(lines, [&at](const Line &line) { return line.at >= at; });
    lines.insert(next - lines.begin(),
                 {.role = Line::Role::User, .text = text, .at = at, .origin = ChatTurnOrigin::LocalVoice});
    m_app.chat()->publishChat(lines);
    m_app.talk()->setLastTranscript(text);
    m_app.activity()->pushActivity(ActivityKind::Voice, u"You"_s, text);
}

void RealtimeWiring::showAnswer(const QString &text)
{
    const TurnAnswer answer = TurnAnswer::written(text);
    m_known << answer.display;
    m_app.talk()->turn().publishRealtimeAnswer(answer);
    m_app.chat()->turns().rememberAnswer(text);
    m_app.talk()->setPttAnswerReady(true);
    closeTurn();
}

void RealtimeWiring::closeTurn()
{
    ControlAim::noteTurnEnd();
    m_isQuestionWritten = false;
    if (std::exchange(m_isTurnOpen, false))
        m_app.talk()->turn().abandon();
}

void RealtimeWiring::wireRealtimeToolCallbacks()
{
    m_session.onNotchContext = [this] {
        return notchContextBrief(m_app, TalkSurfaces::isInHud(m_app) ? AskedAt::Companion : AskedAt::Elsewhere);
    };
    m_session.onConversation = [this] { return conversation(); };
    m_session.onToolCall = [this](const GPTRealtimeSession::ToolCall &call) { return runTool(call); };
}

/// Without what was typed or said to another brain, as that may be one on this machine.
QList<BrainMessage> RealtimeWiring::conversation() const
{
    ChatHistoryPolicy::Chat chat{.lines = m_app.chat()->chatBeforeQuestion(), .window = 32'000};
    chat.lines.removeIf([this](const Line &line) { return !m_known.contains(line.text); });
    const auto withoutPictures = [](const QStringList &) { return QList<BrainImage>(); };
    return ChatHistoryPolicy::orchestratorChatHistoryForLLM(chat, {}, withoutPictures).messages;
}

static QString keyOf(const GPTRealtimeSession::ToolCall &call)
{
    return call.tool + ToolApprovalGate::argsJSON(call.args);
}

static bool isStep(const QString &tool)
{
    return BrainTools::inWindow(tool) != BrainTool::InWindow::Nothing;
}

std::optional<QString> RealtimeWiring::lastWords() const
{
    return m_said.isEmpty() ? std::nullopt : m_said.constLast().answer;
}

/// Whether it needs no yes if the user has named the page's site.
static bool mayBeNamed(const PendingInvocation &held)
{
    return Text::isAmong(held.tool, {u"open_path", u"open_app"})
        && BrillhavenSettings::toolApprovalPosture() == BrillhavenSettings::ToolApprovalPosture::Auto;
}

bool RealtimeWiring::isStepOnCard() const
{
    return std::ranges::any_of(m_app.chat()->confirmFlow()->waitingCalls(), isStep, &PendingInvocation::tool);
}

QCoro::Task<QString> RealtimeWiring::runTool(GPTRealtimeSession::ToolCall call)
{
    const Pending<bool> ended;
    const auto end = qScopeGuard([ended] { ended.fulfil(true); });
    if (isStep(call.tool)) {
        const Pending<bool> before = std::exchange(m_lastStep, ended);
        co_await before.wait(call.stop);
        if (call.stop.stop_requested())
            co_return {};
    }
    const auto onAllowed = [this, call] {
        call.onAllowed();
        if (const QString target = call.args["target"_L1].toString(); !target.isEmpty())
            m_app.activity()->pushActivity(ActivityKind::Tool, u"Open"_s, Text::first(target, 80));
    };
    ToolApprovalGate::Call asked{.tool = call.tool,
                                 .args = call.args,
                                 .origin = ChatTurnOrigin::LocalVoice,
                                 .userText = lastWords(),
                                 .isAfterCard = isStep(call.tool) && isStepOnCard(),
                                 .isAfterFailure = call.response == m_failedResponse,
                                 .read = m_read,
                                 .filledIn = m_filledIn};
    m_read = std::max(m_read, ToolApprovalPolicy::readBy(call.tool));
    if (const auto approved = m_approved.constFind(keyOf(call)); approved != m_approved.cend())
        asked.approved = *approved;
    m_approved.remove(keyOf(call));
    const Host host = toolLoopHost(m_app, call.stop);
    ToolTable::Result result = co_await RivuderoToolLoop::execute(asked, host, call.stop, onAllowed);
    if (call.stop.stop_requested())
        co_return {};
    if (isStep(call.tool) && result.change.isEmpty() && (!result.held || asked.approved))
        m_failedResponse = call.response;
    if (result.filledIn)
        m_filledIn << *result.filledIn;
    // The server transcribes beside answering, so the words may come later than the call.
    if (result.held && !asked.userText && mayBeNamed(*result.held)) {
        while (!m_said.isEmpty() && !lastWords()) {
            co_await nextSignal(this, &RealtimeWiring::wordsKnown, call.stop);
            if (call.stop.stop_requested())
                co_return {};
        }
        asked.userText = lastWords();
        result = co_await RivuderoToolLoop::execute(asked, host, call.stop, onAllowed);
    }
    if (result.held && !call.stop.stop_requested())
        askAbout(*result.held, call);
    // The search for secrets in a long text would be felt on the main thread.
    co_return co_await Background::ResultOf(
        [text = result.text] { return UntrustedContent::fence(u"tool_result"_s, text); });
}

/// The model is not kept waiting. After a yes it makes the calls again.
void RealtimeWiring::askAbout(PendingInvocation held, const GPTRealtimeSession::ToolCall &call)
{
    IslandConfirmFlow &cards = *m_app.chat()->confirmFlow();
    if (cards.asksAlready({held}))
        return;
    if (m_form && held.goesOnFrom(m_form->asked.constLast()) && cards.askAlso(m_cards.constLast(), held)) {
        m_form->calls << call;
        m_form->asked << held;
        return;
    }
    held.showBefore(m_filledIn);
    m_form = std::make_shared<Form>(QList{call}, QList{held});
    m_cards << cards.askAboutCalls({held}, [this, form = m_form](ApproveCardOutcome outcome, const QString &) {
        if (form->calls.constFirst().stop.stop_requested())
            return;
        if (outcome != ApproveCardOutcome::Granted)
            return m_filledIn.clear();
        for (qsizetype place = 0; place < form->calls.size(); ++place)
            m_approved.insert(keyOf(form->calls[place]), form->asked[place]);
        m_session.repeatToolCalls(form->calls);
    });
}

QString RealtimeWiring::shownCard() const
{
    return m_app.chat()->islandConfirm().value_or(IslandConfirm()).id;
}

#include "moc_RealtimeWiring.cpp"
