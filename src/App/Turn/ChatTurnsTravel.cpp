#include "App/Turn/ChatTurns.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Island/IslandState.h"
#include "Errands/Travel/TravelAssist.h"
#include "Hands/SkillReceipt.h"
#include "Voice/Persona/VessaPersonality.h"

using namespace Qt::StringLiterals;

void ChatTurns::leaveTripUnlessMeant(const QString &words)
{
    ChatState &chat = *m_app.chat();
    const bool showsTrip = chat.chatInlinePrompt() && chat.chatInlinePrompt()->style == ChatInlinePrompt::Style::Travel;
    if (showsTrip && !TravelAssist::looksLikeTravelQuery({words, VessaPersonality::currentName()}))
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
    m_app.activity()->setStatusMessage(u"Checking fares…"_s);

    const TravelAssist::HandleResult result = co_await TravelAssist::commitAndRecommend(stop);
    if (stop.stop_requested())
        co_return;
    chat.setLastToolsUsed(result.tools());
    rememberAnswer(result.reply, result.tools());
    m_answer.finish(SkillReceipt::extractChat(result.reply).value_or(result.reply));
    chat.setChatInlinePrompt(result.prompt);
    m_app.activity()->setStatusMessage(u"Done"_s);
}
