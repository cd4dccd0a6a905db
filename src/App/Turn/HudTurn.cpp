#include "App/Turn/HudTurn.h"

#include "Agent/Intent/OrchestratorIntentPolicy.h"
#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Sessions/SessionsState.h"
#include "App/Turn/ChatTurns.h"
#include "App/Turn/TurnMemory.h"
#include "Companion/Underlay/HudUnderlayResolver.h"
#include "Companion/Underlay/UnderlayPrompts.h"
#include "Dictation/DictationController.h"
#include "Dictation/Input/TextInjector.h"
#include "Platform/Background.h"
#include "Sessions/Briefs/SessionBriefs.h"

using namespace Qt::StringLiterals;

constexpr qsizetype historyMessages = 36;

/// Reads a transcript: not for the main thread.
static QString hudLinkedSessionHistory(const HudUnderlayContext &window, const QList<AgentSession> &sessions)
{
    const auto linked = std::ranges::find(sessions, window.linkedSessionId, &AgentSession::id);
    return linked == sessions.end() ? u"No session matched this window."_s
                                    : SessionVoiceControl::historyBrief({}, {*linked}, historyMessages);
}

/// "Tell it to fix the test" or "fix the test", said over an agent's terminal.
static bool isOrderToAgent(const Utterance &said)
{
    static const Phrase work[] = {
        u"(fix|run|commit|push|stash|revert|undo|merge|rebase|rename|refactor|debug|continue) !(me|through|down|over)",
    };
    return said.ordersAtStart(work) || OrchestratorIntentPolicy::detectActions(said).contains(ActionHint::HandOff);
}

static QCoro::Task<TurnRequest> about(HudUnderlayContext window, AppState *app, TurnRequest request,
                                      std::stop_token stop)
{
    const QString words = request.userText;
    const bool showsAgent = window.linkedSessionId && !window.isBrowser();
    const auto [isForAgent, isForSurface] = co_await Background::ResultOf([words, showsAgent] {
        const Utterance said(words);
        return std::pair(showsAgent && isOrderToAgent(said), HudSurfaceActPolicy::isSurfaceActionIntent(said));
    });
    if (isForAgent) {
        request.userText = UnderlayPrompts::handOff(words, window);
        co_return request;
    }
    request.isolateOrchestratorHistory = true;
    request.hudSurfaceAct = isForSurface;
    request.browserUnderlayTurn = !request.hudSurfaceAct && window.isBrowser();
    request.sessionUnderlayTurn = !request.hudSurfaceAct && !window.isBrowser();
    if (request.sessionUnderlayTurn) {
        request.userText = co_await Background::ResultOf([=, sessions = app->sessions()->agentSessions()] {
            return HudSessionGrounding::groundedPrompt(words, window, hudLinkedSessionHistory(window, sessions));
        });
        co_return request;
    }

    const Frame face = app->companion()->hud()->faceFrame();
    const PageEvidence page = co_await HudUnderlayResolver::enrichBrowserUnderlayEvidence(window, face, stop);
    const auto prompt = request.hudSurfaceAct ? UnderlayPrompts::surfaceAction : UnderlayPrompts::page;
    request.userText = co_await Background::ResultOf([=] { return prompt(words, window.appName, page); });
    co_return request;
}

QCoro::Task<TurnRequest> HudTurn::grounded(AppState *app, TurnRequest request, std::stop_token stop)
{
    request.intentSourceText = request.userText;
    const auto window = co_await app->companion()->hud()->resolveUnderlay();
    if (window && !stop.stop_requested()) {
        DictationController::shared().injector().preferTarget(window->pid);
        app->activity()->pushActivity(ActivityKind::Tool, u"HUD underlay"_s, window->chipLabel());
        request = co_await about(*window, app, request, stop);
    }
    if (!stop.stop_requested())
        app->chat()->turns().memory().lastHudRequest = request;
    co_return request;
}
