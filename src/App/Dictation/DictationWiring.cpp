/*
 * Connects the shared DictationController with the app by filling its hooks, and empties them
 * again on destruction. Dictated text travels through the chat's draft and is sent at once, while
 * a talk approval opens the island or the floating window, depending on the talk surface. The
 * callbacks hold a plain reference to the app, so this object must not outlive it.
 */
#include "App/Dictation/DictationWiring.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Companion/CompanionState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "App/Island/IslandState.h"
#include "App/Talk/TalkState.h"
#include "Dictation/DictationController.h"
#include "Dictation/DictationSurfaces.h"
#include "Dictation/PressToTypeLocalInsert.h"
#include "Voice/Persona/VessaPersonality.h"

/// False if the chat is busy: the text then waits in the composer.
static bool ingestPressToTypeIntoIslandChat(ChatState &chat, const QString &text)
{
    if (!text.isEmpty()) // else it stands there already
        chat.setChatInputDraft(PressToTypeLocalInsertPolicy::merge(chat.chatInputDraft(), text));
    chat.openChatComposer();
    chat.sendOrchestratorChat();
    // Whether the message went out is judged by the draft alone: text left in it means that it was
    // not taken.
    return chat.chatInputDraft().isEmpty();
}

static void handleTalkApprovalPresented(AppState &app)
{
    // The wizard's drill comes before both surfaces, so neither opens over its test field.
    if (DictationController::shared().wizard().isTalkConfirmDrillActive())
        return app.activity()->setStatusMessage(QStringLiteral("Check the wizard test field"));
    if (app.talk()->talkSurface != TalkSurface::Island) {
        app.companion()->hud()->expand();
        return app.activity()->setStatusMessage(
            QStringLiteral("Edit in Floating %1…").arg(VessaPersonality::currentName()));
    }
    app.island()->open(IslandState::Opening::Doing);
    app.activity()->setStatusMessage({});
}

DictationWiring::DictationWiring(AppState &app)
{
    DictationController::shared().hooks() = {
        .islandChatFieldFocused = ChatState::chatComposerFieldFocused,
        .onIslandChatDictation =
            [&app](const QString &text) { return ingestPressToTypeIntoIslandChat(*app.chat(), text); },
        .freeMicrophone = [&app] { return app.talk()->freeMicrophone(); },
        .shouldSkipTalkConfirm = [&app] { return app.talk()->talkSurface != TalkSurface::Island; },
        .onTalkApprovalPresented = [&app] { handleTalkApprovalPresented(app); }};
    // The listener is the connection's context, so the connection ends with this object and the
    // destructor has only the hooks to clear.
    QObject::connect(&DictationController::shared(), &DictationController::phaseChanged, &m_listener, [&app] {
        if (DictationController::shared().phase() == DictationPhase::Recording)
            app.talk()->silence(std::chrono::seconds(5)); // the user has gone on with his work
    });
}

DictationWiring::~DictationWiring()
{
    // The controller is shared and can be called later; hooks left in place would then use a
    // reference to an app that may be gone.
    DictationController::shared().hooks() = {};
}
