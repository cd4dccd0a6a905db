#include "App/Talk/TalkTurn.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Talk/HudVoiceTurn.h"
#include "App/Talk/TalkState.h"
#include "App/Talk/TalkSurfaces.h"
#include "App/Turn/ChatTurn.h"
#include "App/Turn/ChatTurns.h"
#include "App/Turn/OrchestratorTurn.h"
#include "App/Turn/SpokenScheduleShortcut.h"
#include "App/Turn/TurnMemory.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Settings/VoiceSettings.h"
#include "Voice/Talk/PhraseClarifyPolicy.h"

using namespace Qt::StringLiterals;

QCoro::Task<TurnAnswer> TalkTurn::rivuderoAgentTurn(QString userText)
{
    TalkState &talk = *m_app.talk();
    // "Stop" and "cancel" are sleep phrases, but under a card they are its answer.
    const bool answersCard = m_app.chat()->confirmFlow()->meaningOf(userText, ChatTurnOrigin::LocalVoice)
        != IslandConfirmPolicy::Speech::None;
    if (!answersCard && talk.sleepIfAsked(userText))
        co_return {};

    finalizePTTUserTranscript(userText);
    ChatTurns::recordQuestion(userText, ChatTurnOrigin::LocalVoice);
    if (!TalkSurfaces::isInHud(m_app)) // there the question is about the window beneath
        attachScreenshots();
    const std::stop_token stop = m_turn.token();
    if (!m_answer) {
        OpenAnswer answer = co_await m_app.chat()->nextAnswer(ChatTurnOrigin::LocalVoice, m_pendingUserLine, stop);
        if (stop.stop_requested())
            co_return {};
        m_answer = std::move(answer);
    }
    showThinking(u"Thinking…"_s);
    m_app.chat()->setLastToolsUsed({});

    const Clock &clock = *Platform::current().clock;
    const Clock::Duration start = clock.elapsed();
    const TurnAnswer reply = co_await askAgent(userText, stop);
    if (stop.stop_requested())
        co_return {};
    const bool isInHud = TalkSurfaces::isInHud(m_app);
    log(u"[Voice] agent turn %1ms replyChars=%2 listening=%3 hud=%4"_s.arg((clock.elapsed() - start).count())
            .arg(Text::count(reply.display))
            .arg(QVariant(talk.isListening()).toString(), QVariant(isInHud).toString()));

    endPTTTurnChrome(); // but for the answer, which stays open until it is shown
    talk.setAvatarAnim(u"idle_loop"_s);
    if (!isInHud)
        talk.endHudInput();
    co_return reply.isEmpty() ? TurnAnswer{u"I caught that, but the brain returned empty — try again?"_s} : reply;
}

QCoro::Task<TurnAnswer> TalkTurn::askAgent(QString userText, std::stop_token stop)
{
    ChatTurns &turns = m_app.chat()->turns();
    turns.leaveTripUnlessMeant(userText);
    if (const auto reply = turns.answerHeldCall(userText, ChatTurnOrigin::LocalVoice))
        co_return *reply;
    const auto scheduled = co_await handleSpokenScheduleShortcut(userText, ChatTurnOrigin::LocalVoice, stop);
    if (stop.stop_requested())
        co_return {};
    if (scheduled)
        co_return *scheduled;
    if (const auto question =
            BrillhavenSettings::phraseClarifyEnabled() ? PhraseClarifyPolicy::question(userText) : std::nullopt)
        co_return *question;
    const bool isInHud = TalkSurfaces::isInHud(m_app); // there the question is about the window beneath
    const TurnRequest request{.userText = userText,
                              .origin = ChatTurnOrigin::LocalVoice,
                              .fromVoice = true,
                              .isolateOrchestratorHistory = isInHud};
    ChatTurn shortcuts(m_app, turns.memory(), m_answer, {.turn = request}, stop);
    const auto shortcut = co_await shortcuts.answerByShortcut();
    if (stop.stop_requested())
        co_return {};
    if (shortcut)
        co_return *shortcut;

    turns.memory().lastHandsSkillId.reset();
    auto answer = isInHud ? runHudVoiceAgentTurn(&m_app, userText, stop)
                          : OrchestratorTurn::runOrchestratorTurn(&m_app, request, stop);
    const TurnAnswer reply = co_await answer;
    if (stop.stop_requested())
        co_return {};
    turns.rememberAnswer(reply.display, m_app.chat()->lastToolsUsed(), turns.memory().lastHandsSkillId);
    co_return reply;
}
