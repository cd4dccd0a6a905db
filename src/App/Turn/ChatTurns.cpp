#include "App/Turn/ChatTurns.h"

#include "Agent/Approval/ToolApprovalGate.h"
#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Island/IslandState.h"
#include "App/Presence/Presence.h"
#include "App/Turn/ChatTurn.h"
#include "App/Turn/TurnMemory.h"
#include "App/Turn/TurnTexts.h"
#include "Channels/ChatTurnOriginPolicy.h"
#include "Errands/Travel/TravelAssist.h"
#include "Hands/SkillReceipt.h"
#include "Platform/Platform.h"
#include "Voice/Persona/VessaPersonality.h"
#include "Voice/Talk/VoiceThreadStore.h"

using namespace Qt::StringLiterals;

ChatTurns::ChatTurns(AppState &app) : m_app(app), m_memory(std::make_unique<TurnMemory>())
{
    // Not at once: whoever begins or ends a turn has more to do.
    QObject::connect(
        app.chat(), &ChatState::isChatBusyChanged, &m_context,
        [this] {
            if (m_app.chat()->isChatBusy() && !isRunning()) // a spoken question breaks off the last answer's judgement
                m_turn.stop();
            retryIfDue();
        },
        Qt::QueuedConnection);
}

ChatTurns::~ChatTurns() = default;

static QCoro::Task<ChatTurnResult> judge(std::unique_ptr<ChatTurn> turn, ChatTurnResult result)
{
    co_return co_await turn->applyWorkVerificationIfNeeded(std::move(result));
}

/// Where the chat says that the user has said yes.
void ChatTurns::tellNotDone(const PendingInvocation &call)
{
    m_app.chat()->appendOrchestratorChat(OrchestratorChatMessage::Role::System, u"Not done: %1"_s.arg(call.asked));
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
    // An unused yes is none for the next order, and the brain may claim that all is done.
    const auto unused = request.isToolRetry ? ToolApprovalGate::shared().endResume() : std::nullopt;
    if (unused)
        tellNotDone(*unused);
    if (request.isToolRetry && request.turn.origin == ChatTurnOrigin::LocalVoice)
        m_app.presence()->speakLateReply(result.spoken);
    const bool isVerdictWanted = turn->wasAskedToVerify();
    auto judgement = judge(std::move(turn), result); // which the next question breaks off
    if (isVerdictWanted)
        co_return co_await judgement;
    co_return result;
}

void ChatTurns::rememberAnswer(const QString &answer, const QStringList &tools, const std::optional<QString> &skillId)
{
    m_app.chat()->setLastFullAssistantOutput(answer);
    m_memory->lastOutputDigest.reset();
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
    m_retries.clear();
    m_app.chat()->takeBackQuestion();
    cancel();
}

void ChatTurns::dropApproved(const QDateTime &since)
{
    ToolApprovalGate &gate = ToolApprovalGate::shared();
    m_retries.removeIf([&](const Retry &retry) {
        const auto call = gate.heldCall(retry.callID);
        if (!call || (since.isValid() && call->at < since))
            return false;
        tellNotDone(*call);
        gate.clearPending(retry.callID);
        return true;
    });
}

void ChatTurns::cancel()
{
    m_turn.stop();
    ToolApprovalGate::shared().endResume();
    if (!isRunning())
        return;
    ChatTurn::leaveChat(m_app);
    m_app.chat()->noteOnAnswer(TurnTexts::stopped.toString());
    m_answer.end();
}

std::optional<TurnAnswer> ChatTurns::answerHeldCall(const QString &words, ChatTurnOrigin origin)
{
    ChatState &chat = *m_app.chat();
    IslandConfirmFlow &cards = *chat.confirmFlow();
    if (const auto reply = cards.answerSpeech(words, false, origin))
        return reply;

    const auto card = cards.cardForWords(origin);
    const QString shownCall = card && card->takesYes ? card->id : QString();
    ToolApprovalGate &gate = ToolApprovalGate::shared();
    const auto reply = gate.handleUserSpeech(words, ToolApprovalGate::sourceOf(origin), shownCall);
    if (const auto call = gate.heldCall(shownCall); reply && call && call->approved) {
        cards.closeCard(shownCall);
        resumeHeldRequest(shownCall);
    }
    if (reply)
        return TurnAnswer{*reply};
    cards.makeWayFor(words, origin);
    return std::nullopt;
}

void ChatTurns::resumeHeldRequest(const QString &callID)
{
    if (m_app.presence()->resumeHeldCall(callID))
        return;
    const auto call = ToolApprovalGate::shared().heldCall(callID);
    const auto ask = call ? askOf(*call) : std::nullopt;
    if (!ask) {
        if (call)
            tellNotDone(*call);
        ToolApprovalGate::shared().clearPending(callID);
        return m_app.activity()->setStatusMessage(u"The request is gone from the chat — ask again"_s);
    }
    m_retries << Retry{*ask, callID};
    retryIfDue();
}

std::optional<TurnRequest> ChatTurns::askOf(const PendingInvocation &call) const
{
    // Never what stands last in the chat: another request would be done a second time.
    const QString asked = call.userText.value_or(QString());
    for (TurnRequest request : m_memory->hudRequests) {
        request.fromVoice = false; // the reply to a spoken question is handed to the talk, which speaks it
        if (request.userText.trimmed() == asked)
            return request;
    }
    const auto text = ChatTurnOrigins::retryText(call.origin, asked);
    return text ? std::optional(TurnRequest{.userText = *text, .origin = call.origin}) : std::nullopt;
}

void ChatTurns::retryIfDue()
{
    ToolApprovalGate &gate = ToolApprovalGate::shared();
    while (!m_retries.isEmpty() && !m_app.chat()->isChatBusy()) {
        const Retry due = m_retries.takeFirst();
        if (!gate.beginResume(due.callID)) // the turn that was running has used the approval up
            continue;
        // An opening island would close the bubble in which the user has just said yes.
        const bool isInBubble = m_app.companion()->hud()->isExpanded();
        const bool wasTypedThere = due.ask.intentSourceText && due.ask.origin != ChatTurnOrigin::LocalVoice;
        runOrchestratorChatTurn(
            {.turn = due.ask, .isToolRetry = true, .expandIsland = !isInBubble, .isFromHud = wasTypedThere});
    }
}

void ChatTurns::leaveTripUnlessMeant(const QString &words)
{
    ChatState &chat = *m_app.chat();
    if (chat.chatInlinePrompt() && !TravelAssist::looksLikeTravelQuery({words, VessaPersonality::currentName()}))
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
