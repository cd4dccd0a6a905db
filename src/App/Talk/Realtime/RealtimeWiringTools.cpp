#include "App/Talk/Realtime/RealtimeWiring.h"

#include "Agent/Tools/ToolExecution.h"
#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Turn/ChatTurns.h"
#include "App/Turn/NotchContextBrief.h"
#include "App/Turn/ToolLoopBindings.h"
#include "Platform/Json.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using RivuderoToolLoop::Host;

/// Empty if the gate holds none.
static QString heldCall()
{
    const auto held = ToolApprovalGate::shared().peekPending();
    return held ? held->tool + held->argsJSON : QString();
}

void RealtimeWiring::wireRealtimeToolCallbacks()
{
    m_session.onNotchContext = [this] { return notchContextBrief(m_app); };
    m_session.onToolCall = [this](const GPTRealtimeSession::ToolCall &call) { return runTool(call); };
}

QCoro::Task<QString> RealtimeWiring::runTool(const GPTRealtimeSession::ToolCall &call)
{
    const QString name = call.tool + ToolApprovalGate::argsJSON(call.args);
    m_heldCalls.insert(name);
    const auto onAllowed = [this, name, call] {
        m_heldCalls.remove(name);
        call.onAllowed();
        if (const QString target = call.args["target"_L1].toString(); !target.isEmpty())
            m_app.activity()->pushActivity(ActivityKind::Tool, u"Open"_s, Text::first(target, 80));
    };
    return RivuderoToolLoop::execute({.tool = call.tool, .args = call.args, .origin = ChatTurnOrigin::LocalVoice},
                                     toolLoopHost(m_app, {}, call.stop, Host::Caller::Realtime), call.stop, onAllowed);
}

bool RealtimeWiring::resumeHeldCall()
{
    const auto held = ToolApprovalGate::shared().peekPending();
    if (!held || !m_heldCalls.contains(held->tool + held->argsJSON))
        return false;
    m_app.chat()->dropToolApprovalCards();
    m_session.repeatToolCall(held->tool, Json::parse(held->argsJSON.toUtf8()).toObject());
    return true;
}

void RealtimeWiring::endUserTurn()
{
    m_isTurnOpen = true;
    m_answerLine.reset();
    m_callAskedAbout = heldCall();
}

void RealtimeWiring::answerApproval(const QString &words)
{
    // The model hears a yes before it is transcribed, and may have put another call on the card since.
    if (std::exchange(m_callAskedAbout, {}) == heldCall())
        m_app.chat()->turns().answerHeldCall(words, ChatTurnOrigin::LocalVoice);
}
