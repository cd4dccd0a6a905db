#include "App/Talk/TalkTurn.h"

#include "Agent/Approval/IslandConfirmPolicy.h"
#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Talk/HudVoiceTurn.h"
#include "App/Talk/TalkState.h"
#include "App/Talk/TalkSurfaces.h"
#include "App/Turn/ChatTurns.h"
#include "App/Turn/HostHardwareReply.h"
#include "App/Turn/OrchestratorTurn.h"
#include "App/Turn/SpokenScheduleShortcut.h"
#include "App/Turn/TurnMemory.h"
#include "App/Turn/TurnTextPolicy.h"
#include "Dictation/DictationController.h"
#include "Dictation/DictationSurfaces.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Settings/VoiceSettings.h"
#include "Platform/Pending.h"
#include "Voice/Persona/VessaPersonality.h"
#include "Voice/Talk/PhraseClarifyPolicy.h"

using namespace Qt::StringLiterals;

QCoro::Task<QString> TalkTurn::rivuderoAgentTurn(QString userText)
{
    TalkState &talk = *m_app.talk();
    if (isDrillTurn()) {
        DictationController::shared().wizard().ingestTalkDrillTranscript(userText);
        m_app.activity()->setStatusMessage(u"Heard in wizard"_s);
        co_return {};
    }
    // "Stop" and "cancel" are sleep phrases, but under a card they are its answer.
    const bool answersCard = m_app.chat()->islandConfirm()
        && IslandConfirmPolicy::speechDecision(userText) != IslandConfirmPolicy::Speech::None;
    if (!answersCard && talk.sleepIfAsked(userText))
        co_return {};

    finalizePTTUserTranscript(userText);
    if (!TalkSurfaces::isInHud(m_app)) // there the question is about the window beneath
        attachScreenshots();
    const std::stop_token stop = m_turn.token();
    co_await waitForChat(stop);
    if (stop.stop_requested())
        co_return {};
    showThinking(u"Thinking…"_s);
    m_app.chat()->setLastToolsUsed({});

    const Clock &clock = *Platform::current().clock;
    const Clock::Duration start = clock.elapsed();
    const QString reply = (co_await askAgent(userText, stop)).trimmed();
    if (stop.stop_requested())
        co_return {};
    const bool isInHud = TalkSurfaces::isInHud(m_app);
    log(u"[Voice] agent turn %1ms replyChars=%2 listening=%3 hud=%4"_s.arg((clock.elapsed() - start).count())
            .arg(Text::count(reply))
            .arg(QVariant(talk.isListening()).toString(), QVariant(isInHud).toString()));

    openAnswerLine(); // moves it behind the notes that came meanwhile
    endPTTTurnChrome();
    talk.setAvatarAnim(u"idle_loop"_s);
    if (!isInHud)
        talk.endHudInput();
    co_return reply.isEmpty() ? u"I caught that, but the brain returned empty — try again?"_s : reply;
}

QCoro::Task<> TalkTurn::waitForChat(std::stop_token stop)
{
    while (!stop.stop_requested() && isChatTaken()) {
        const Pending<bool> change;
        const QObject listener;
        QObject::connect(m_app.chat(), &ChatState::isChatBusyChanged, &listener, [change] { change.fulfil(true); });
        co_await change.wait(stop);
    }
}

QCoro::Task<QString> TalkTurn::askAgent(QString userText, std::stop_token stop)
{
    if (const auto reply = m_app.chat()->turns().answerHeldCall(userText, ChatTurnOrigin::LocalVoice))
        co_return *reply;
    if (const auto reply = handleSpokenScheduleShortcut(userText, ChatTurnOrigin::LocalVoice))
        co_return *reply;
    if (const auto question = PhraseClarifyPolicy::question(userText);
        question && BrillhavenSettings::phraseClarifyEnabled())
        co_return *question;
    if (TurnTextPolicy::fitsAShortcut(userText, VessaPersonality::currentName())
        && TurnTextPolicy::looksLikeHostHardwareQuery(userText))
        co_return co_await refreshAndRememberHostHardware();

    ChatTurns &turns = m_app.chat()->turns();
    turns.memory().lastHandsSkillId.reset();
    const TurnRequest request{.userText = userText, .origin = ChatTurnOrigin::LocalVoice, .fromVoice = true};
    auto answer = TalkSurfaces::isInHud(m_app) ? runHudVoiceAgentTurn(&m_app, userText, stop)
                                               : OrchestratorTurn::runOrchestratorTurn(&m_app, request, stop);
    const QString reply = co_await answer;
    if (!stop.stop_requested())
        turns.rememberAnswer(reply, m_app.chat()->lastToolsUsed(), turns.memory().lastHandsSkillId);
    co_return reply;
}
