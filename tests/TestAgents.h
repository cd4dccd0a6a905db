#pragma once

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Delegation/DelegationState.h"
#include "App/Sessions/SessionsState.h"

#include "BackgroundWork.h"
#include "FakeOpener.h"
#include "FakeProcesses.h"
#include "FakeTerminals.h"
#include "FakeWindows.h"
#include "Home/GeneratedHome.h"
#include "Support.h"
#include "TestPlatform.h"
#include "TestVariable.h"

#include <QFile>

/// As a brain reads it.
inline QString textOf(const OrderResult &result)
{
    return result.action.toolLine() + u'\n' + result.narration;
}

/// An order as the brain's tool gives it, after the user's yes.
inline QCoro::Task<OrderResult> give(DelegationState *delegation, QString query, QString message, QString mode = {},
                                     std::optional<QString> question = {}, std::stop_token stop = {})
{
    const auto order = co_await delegation->prepareOrder(query, message, mode, question);
    co_return order ? co_await delegation->sendOrder(*order, stop) : order.error();
}

/// The state on a desktop where coding agents are installed, and run in terminals.
struct TestAgents
{
    using Tool = MadeUpSession::Tool;
    using Doing = MadeUpSession::Doing;

    TestPlatform platform;
    FakeProcesses &processes = platform.use<FakeProcesses>(platform.processes);
    FakeTerminals &terminals = platform.use<FakeTerminals>(platform.terminals);
    FakeWindows &windows = platform.use<FakeWindows>(platform.windows);
    FakeOpener &opener = platform.use<FakeOpener>(platform.opener);
    GeneratedHome home{platform.folders.home};
    TestVariable path{"PATH", QFile::encodeName(platform.folders.home) + "/bin:/usr/bin:/bin"};
    TestVariable openAIKey{"OPENAI_API_KEY", "made-up"};
    AppState app;
    SessionsState &sessions = *app.sessions();

    TestAgents()
    {
        for (const char *tool : {"codex", "pi"}) {
            const QString program = platform.folders.home + QLatin1String("/bin/") + QLatin1String(tool);
            GeneratedHome::write(program, "#!/bin/sh\n");
            QFile::setPermissions(program, QFile::ReadOwner | QFile::ExeOwner);
        }
        terminals.onSent = [this](const FakeTerminals::Line &line) { takeUp(line.pid, line.text); };
        terminals.onOpened = [this](const FakeTerminals::NewWindow &window) { startWith(window); };
    }

    /// Lets what still waits come to its end.
    ~TestAgents() { pass(std::chrono::seconds(5)); }

    /// With a `pid` it has been running for ten minutes.
    MadeUpSession add(Tool tool, const QString &project, int pid, Doing doing = Doing::Resting)
    {
        const QDateTime now = platform.clock->now();
        const MadeUpSession session{.tool = tool,
                                    .id = QString::asprintf("%08d-0000-4000-8000-000000000000", ++m_count),
                                    .folder = project.isEmpty() ? platform.folders.home : home.addProject(project),
                                    .lastActive = now.addSecs(-60 + m_count),
                                    .doing = doing};
        home.add(session);
        if (pid > 0)
            run(session, pid, now.addSecs(-600));
        return session;
    }

    /// The order becomes the agent's newest prompt.
    void takeUp(int pid, const QString &order)
    {
        MadeUpSession &session = m_running[pid];
        session.prompt = order;
        session.lastActive = platform.clock->now();
        if (session.id.isEmpty())
            session.id = QString::asprintf("%08d-0000-4000-8000-000000000000", ++m_count);
        home.add(session);
        home.listAsLive(session, pid, 9, platform.clock->now());
    }

    void startWith(const FakeTerminals::NewWindow &window)
    {
        const bool isCodex = window.line.contains(QLatin1String("exec codex"));
        const Tool tool = isCodex ? Tool::Codex
            : window.line.contains(QLatin1String("exec pi")) ? Tool::Pi : Tool::ClaudeCode;
        const int pid = 900 + ++m_count;
        const QString folder = window.folder.isEmpty() ? platform.folders.home : window.folder;
        run({.tool = tool, .folder = folder, .lastActive = platform.clock->now()}, pid, platform.clock->now());
        if (window.line.contains(QLatin1String("(Brillhaven #")))
            takeUp(pid, window.line);
    }

    void run(const MadeUpSession &session, int pid, const QDateTime &startedAt)
    {
        m_running[pid] = session;
        processes.running[pid] = {.executable = home.executable(session.tool),
                                  .arguments = QStringList{session.tool == Tool::Pi ? QStringLiteral("pi") : home.executable(session.tool)},
                                  .folder = session.folder,
                                  .status = {.startTicks = 9, .startedAt = startedAt}};
        home.listAsLive(session, pid, 9, startedAt);
    }

    void refresh()
    {
        finishBackgroundWork(sessions);
        wait(sessions.refreshSessionsAndWait(Force::Yes));
        finishBackgroundWork(sessions);
    }

    void pass(std::chrono::milliseconds time)
    {
        constexpr std::chrono::milliseconds step(500);
        for (finishBackgroundWork(sessions); time.count() > 0; time -= step) {
            platform.time().advance(step);
            finishBackgroundWork(sessions);
        }
    }

    AgentSession card(const QString &id) const
    {
        const QList<AgentSession> cards = sessions.agentSessions();
        const auto found = std::ranges::find(cards, id, &AgentSession::id);
        return found == cards.end() ? AgentSession() : *found;
    }

    QString status() const { return app.activity()->statusMessage(); }

private:
    int m_count = 0;
    QMap<int, MadeUpSession> m_running;
};
