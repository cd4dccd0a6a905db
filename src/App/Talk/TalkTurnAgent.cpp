/*
 * Takes the final words of a spoken turn to the brain and brings back the reply. Words that cancel
 * a running question or send the assistant to sleep go no further; others are written to the chat,
 * wait for the open answer if another turn has it, and go into a `ChatTurn`. The turn can be
 * stopped during both waits, and then gives an empty reply. A finished reply is returned unshown,
 * with `m_answer` still open for `publishLocalPTTAssistantTranscript`.
 */
#include "App/Talk/TalkTurn.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Talk/TalkState.h"
#include "App/Talk/TalkSurfaces.h"
#include "App/Turn/ChatTurn.h"
#include "App/Turn/ChatTurns.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

QCoro::Task<TurnAnswer> TalkTurn::rivuderoAgentTurn(QString userText)
{
    using enum IslandConfirmPolicy::Speech;
    TalkState &talk = *m_app.talk();
    // "Stop" and "cancel" are sleep phrases, but under a card they are its answer, and a typed question ends with them.
    if (m_app.chat()->confirmFlow()->meaningOf(userText, ChatTurnOrigin::LocalVoice) == None) {
        const auto meant = IslandConfirmPolicy::speechDecision(userText);
        // `Deny` ends the turn once a question was cancelled; `Instead` cancels it too but goes on
        // with the new words. Where nothing was cancelled, the words still reach `sleepIfAsked`.
        const bool hasCancelled = (meant == Deny || meant == Instead) && m_app.chat()->cancelQuestion();
        if ((hasCancelled && meant == Deny) || talk.sleepIfAsked(userText))
            co_return {};
    }

    finalizePTTUserTranscript(userText);
    ChatTurns::recordQuestion(userText, ChatTurnOrigin::LocalVoice);
    if (!TalkSurfaces::isInHud(m_app)) // there the question is about the window beneath
        attachScreenshots();
    const std::stop_token stop = m_turn.token();
    if (!m_answer) {
        OpenAnswer answer = co_await m_app.chat()->nextAnswer(ChatTurnOrigin::LocalVoice, m_pendingUserLine, stop);
        if (stop.stop_requested())
            co_return {};
        // Stored after the check, so that a stopped turn doesn't put its answer in the place a
        // newer turn uses.
        m_answer = std::move(answer);
    }
    showThinking(u"Thinking…"_s);
    const Clock &clock = *Platform::current().clock;
    const Clock::Duration start = clock.elapsed();
    const bool wasInHud = TalkSurfaces::isInHud(m_app);
    const TurnRequest request{.userText = userText,
                              .origin = ChatTurnOrigin::LocalVoice,
                              .fromVoice = true,
                              .brain = wasInHud ? OrchestratorBrainScope::Snapshot::forHud()
                                                : OrchestratorBrainScope::effective()};
    ChatTurn turn(m_app, m_app.chat()->turns().memory(), m_answer,
                  {.turn = request, .isFromHud = wasInHud, .saidAt = m_saidAt}, stop);
    const TurnAnswer reply = co_await turn.answer();
    if (stop.stop_requested())
        co_return {};
    // Asked again, as the HUD may have been switched during the wait.
    const bool isInHud = TalkSurfaces::isInHud(m_app);
    log(u"[Voice] agent turn %1ms replyChars=%2 listening=%3 hud=%4"_s.arg((clock.elapsed() - start).count())
            .arg(Text::count(reply.display))
            .arg(QVariant(talk.isListening()).toString(), QVariant(isInHud).toString()));

    // Follows the last check of `stop`, since it stops `m_turn` itself.
    endPTTTurnChrome(); // but for the answer, which stays open until it is shown
    talk.setAvatarAnim(u"idle_loop"_s);
    if (!isInHud)
        talk.endHudInput();
    co_return reply;
}
