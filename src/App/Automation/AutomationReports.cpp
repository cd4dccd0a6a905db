/*
 * Puts what the program is doing at the moment of the call into JSON objects and stores nothing
 * between calls. The live values come from the topics of the AppState and from the shared
 * dictation controller. Model and provider come from the chat client's present configuration, not
 * from the last turn.
 */
#include "App/Automation/AutomationReports.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Island/IslandState.h"
#include "App/Sessions/SessionsState.h"
#include "App/Talk/TalkState.h"
#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Voice/Hearing/AudioCaptureService.h"
#include "Island/IslandDisplayMetrics.h"
#include "Voice/Brains/ChatCompletionsClient.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;

static QJsonArray newestLines(const QList<OrchestratorChatMessage> &chat)
{
    QJsonArray lines;
    // Of 30 lines these are the 7th to the 30th, in the order of the chat. The smaller number is
    // taken because last() must not be asked for more lines than there are.
    for (const OrchestratorChatMessage &line : chat.last(std::min<qsizetype>(chat.size(), 24))) {
        // Roles other than User are reported as assistant.
        const bool isUser = line.role == OrchestratorChatMessage::Role::User;
        // An answer that only asks for a yes has no text of its own.
        const QString text = line.text.isEmpty() ? line.answer().shown() : line.text;
        lines << QJsonObject{{"role"_L1, isUser ? "user"_L1 : "assistant"_L1}, {"text"_L1, text}};
    }
    return lines;
}

// Must hold nothing private, since the server gives it out before it asks for the token.
QJsonObject AutomationReports::health()
{
    return {{"ok"_L1, true}, {"service"_L1, "brillhaven-automation"_L1}, {"authRequired"_L1, true}};
}

QJsonObject AutomationReports::performance(const AppState &app)
{
    // Listening is true for the voice input of the talk state as well as for a dictation that
    // records, while transcribing looks at dictation alone.
    const DictationController &dictation = DictationController::shared();
    return {
        {"pid"_L1, QCoreApplication::applicationPid()},
        {"layouts"_L1, qint64(IslandDisplayMetrics::layouts)},
        {"expanded"_L1, app.island()->isExpanded()},
        {"status"_L1, Cases::rawValue(app.talk()->islandActivityStatus())},
        {"busy"_L1, app.chat()->isChatBusy()},
        {"listening"_L1, app.talk()->voiceInputActive() || dictation.phase() == DictationPhase::Recording},
        {"transcribing"_L1, isWorkingOnText(dictation.phase())},
        {"activeAgents"_L1, app.sessions()->activeThinkingAgentIDs().size()},
        {"captureStartup"_L1, dictation.audio().startupTrace.timings()},
        {"voiceIsolation"_L1, dictation.settings().voiceIsolation()},
    };
}

QJsonObject AutomationReports::status(const AppState &app)
{
    const BrainConfig brain = ChatCompletionsClient::config();
    return {
        {"ok"_L1, true},
        {"busy"_L1, app.chat()->isChatBusy()},
        {"model"_L1, brain.model},
        {"provider"_L1, brain.providerName()},
        {"statusMessage"_L1, app.activity()->statusMessage()},
        {"chat"_L1, newestLines(app.chat()->orchestratorChat())},
    };
}
