#pragma once

#include "Agent/Approval/ToolApprovalGate.h"
#include "App/AppState.h"
#include "App/Chat/ChatState.h"
#include "App/Chat/IslandConfirmFlow.h"
#include "App/Sessions/SessionsState.h"
#include "App/Turn/ChatTurns.h"
#include "Platform/Storage/Files.h"
#include "Settings/ToolSettings.h"

#include "BackgroundWork.h"
#include "ScriptedBrain.h"
#include "Support.h"
#include "TestPlatform.h"

/// Whole turns against a model server on the loopback interface, on a desktop of the test's own.
/// Until there is a `script`, no brain is set up. Work is verified only if the test turns that on.
struct TurnStage
{
    TestPlatform platform;
    std::optional<TestServer> server;
    std::optional<AppState> app{std::in_place};
    /// Where relative paths begin while there is no session.
    const QString workspace = platform.folders.home + QStringLiteral("/Desktop");

    TurnStage()
    {
        QDir().mkpath(workspace);
        BrillhavenSettings::verificationAutoTrigger.set(false);
    }

    ~TurnStage()
    {
        app.reset();
        finishBackgroundWork(QObject());
        platform.time().advance({});
    }

    ChatState &chat() { return *app->chat(); }

    /// Requests get these answers in turn, and the last one from then on.
    void script(const QList<TestAnswer> &answers)
    {
        Brain::choose(server.emplace(answers));
    }

    /// Types the text and presses Return.
    void send(const char *text)
    {
        chat().setChatInputDraft(QString::fromUtf8(text));
        chat().sendOrchestratorChat();
    }

    /// The chat's last line, once nothing is under way but cards. A turn that hangs or leaves its line open fails the test.
    QString reply()
    {
        EXPECT_TRUE(waitUntil([this] { return !chat().isChatBusy() && !chat().turns().isAtWork(); }));
        EXPECT_FALSE(chat().streamingAssistantId());
        for (const OrchestratorChatMessage &line : chat().orchestratorChat())
            EXPECT_NE(line.text, OrchestratorChatMessage::placeholder.toString());
        return chat().orchestratorChat().value(chat().orchestratorChat().size() - 1).answer().shown();
    }

    QString ask(const char *text)
    {
        send(text);
        return reply();
    }

    QString askFrom(ChatTurnOrigin origin, const char *text)
    {
        chat().turns().runOrchestratorChatTurn({.turn = {.userText = QString::fromUtf8(text), .origin = origin}});
        return reply();
    }

    /// Of the inline prompt.
    void press(const char *button)
    {
        for (const ChatInlineAction &action : chat().chatInlinePrompt().value_or(ChatInlinePrompt()).actions) {
            if (action.title == QString::fromUtf8(button))
                return chat().handleChatInlineAction(action);
        }
        ADD_FAILURE() << "no button " << button;
    }

    IslandConfirm card() { return chat().islandConfirm().value_or(IslandConfirm()); }

    /// By its button, once it could be read.
    void answerCard(bool yes)
    {
        platform.time().advance(std::chrono::seconds(1));
        chat().confirmFlow()->resolve(yes, QStringLiteral("strip"), card().id);
    }

    /// Of the latest request.
    QJsonArray messages() const
    {
        return Json::parse(server->requests().constLast().body)[QLatin1String("messages")].toArray();
    }

    /// A question or a tool's result.
    QString lastMessage() const { return messages().last()[QLatin1String("content")].toString(); }

    /// In any request.
    bool brainSaw(const QByteArray &text) const
    {
        return std::ranges::any_of(server->requests(), [&](const TestRequest &sent) { return sent.body.contains(text); });
    }

    void write(const char *name, const QByteArray &content) const
    {
        EXPECT_TRUE(Files::replace(workspace + u'/' + QString::fromUtf8(name), content));
    }

    /// None if there is no such file.
    std::optional<QByteArray> read(const char *name) const
    {
        QFile file(workspace + u'/' + QString::fromUtf8(name));
        return file.open(QIODevice::ReadOnly) ? std::optional(file.readAll()) : std::nullopt;
    }
};
