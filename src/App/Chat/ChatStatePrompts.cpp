#include "App/Chat/ChatState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Turn/ChatTurns.h"
#include "Errands/Travel/TravelAssist.h"

using namespace Qt::StringLiterals;

void ChatState::handleChatInlineAction(const ChatInlineAction &action)
{
    using enum ChatInlineAction::Kind;
    switch (action.kind) {
    case Dismiss: setChatInlinePrompt({}); break;
    case TravelPassengers:
    case TravelTime:
    case TravelTrip:
    case TravelOrigin:
    case TravelDestination: m_app.activity()->setStatusMessage(TravelAssist::applyChoice(action)); break;
    case TravelSearchNow: turns().rerunTravelSearch(); break;
    }
}

IslandConfirmFlow *ChatState::confirmFlow()
{
    if (!m_confirmFlow)
        m_confirmFlow = new IslandConfirmFlow(m_app, this);
    return m_confirmFlow;
}
