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
#include "Hands/HandsRuntime.h"
#include "Platform/Background.h"
#include "Sessions/Briefs/SessionBriefs.h"
#include "Voice/Persona/VessaPersonality.h"

using namespace Qt::StringLiterals;

constexpr qsizetype historyMessages = 36;

/// Reads a transcript: not for the main thread.
static QString hudLinkedSessionHistory(const HudUnderlayContext &window, const QList<AgentSession> &sessions)
{
    const auto linked = std::ranges::find(sessions, window.linkedSessionId, &AgentSession::id);
    return linked == sessions.end() ? u"No session matched this window."_s
                                    : SessionVoiceControl::historyBrief({}, {*linked}, historyMessages);
}

namespace {

/// What is said over a window asks about it, and its text answers; or it wants something done or left undone, for which
/// there are tools: "fix the test" or "don't let it push" over an agent's terminal, "tell Codex to go on" or "any mail
/// from Ann?" over any window.
struct Wish
{
    bool needsTools = false;
    bool mayBeForWindow = false; ///< to be pressed or filled in there
    bool isOnlyForWindow = false;
    bool asksWhatPageSays = false; ///< and nothing else
};

Wish wishOf(const Utterance &said)
{
    static const Phrase readings[] = {
        u"({read} (this|it)|sum (this|it) up|any|anything|still|[the] (status|progress|summary|overview)|worum)",
    };
    static const Phrase elsewhere[] = {
        u"({surely-agent}|my (agent|session|project)[s]|{errands}|remind me)",
        u"(in|as|into) (a|an) [new] (note|e-mail|mail|message|reminder|file)",
        u"(what time is it|{whats} the (time|weather))",
    };
    QList<ActionHint> actions = OrchestratorIntentPolicy::detectActions(said);
    actions.removeAll(ActionHint::Screen);
    const bool isElsewhere =
        !actions.isEmpty() || said.mentions(elsewhere) || HandsRuntime::shared().match({.command = said});
    const bool isSurfaceAct = HudSurfaceActPolicy::isSurfaceActionIntent(said);
    // "Explain the error, then fix it" is both.
    const bool isOrder = std::ranges::any_of(said.clauses(), [](const Utterance::Clause &clause) {
        const bool isWanted = clause.sense == Utterance::Sense::Order || clause.sense == Utterance::Sense::Denial;
        return isWanted && !Phrase::atStart(readings, clause.text);
    });
    const bool needsTools = isElsewhere || isSurfaceAct || isOrder;
    return {needsTools, isSurfaceAct || (isOrder && !isElsewhere), isSurfaceAct && !isElsewhere,
            !needsTools && HudSurfaceActPolicy::asksWhatPageSays(said)};
}

} // namespace

static QCoro::Task<TurnRequest> about(HudUnderlayContext window, AppState *app, TurnRequest request,
                                      std::stop_token stop)
{
    const QString words = request.userText;
    const Wish wish = co_await Background::ResultOf(
        [words, name = VessaPersonality::currentName()] { return wishOf({words, name}); });
    if (window.showsSession) {
        request.sessionUnderlayTurn = !wish.needsTools;
        request.isolateOrchestratorHistory |= request.sessionUnderlayTurn;
        const auto prompt = wish.needsTools ? UnderlayPrompts::handOff : HudSessionGrounding::groundedPrompt;
        request.userText = co_await Background::ResultOf([=, sessions = app->sessions()->agentSessions()] {
            return prompt(words, window, hudLinkedSessionHistory(window, sessions));
        });
        co_return request;
    }
    request.browserUnderlayTurn = wish.asksWhatPageSays && window.isBrowser();
    request.isolateOrchestratorHistory = request.browserUnderlayTurn || wish.isOnlyForWindow;
    request.hudSurfaceAct = wish.isOnlyForWindow;
    request.mayActOnWindow = wish.mayBeForWindow || (!wish.needsTools && !window.isBrowser());

    const Frame face = app->companion()->hud()->faceFrame();
    const PageEvidence page = co_await HudUnderlayResolver::enrichBrowserUnderlayEvidence(window, face, stop);
    const auto prompt = wish.isOnlyForWindow ? UnderlayPrompts::surfaceAction
        : request.browserUnderlayTurn        ? UnderlayPrompts::page
                                             : UnderlayPrompts::besides;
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
    co_return request;
}
