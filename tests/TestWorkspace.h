#pragma once

#include "Desktop/Workspace/HostWorkspaceTools.h"
#include "Platform/Children/ChildProcess.h"
#include "Platform/Json.h"
#include "Platform/Storage/Files.h"

#include "Support.h"
#include "TestPlatform.h"
#include "TestVariable.h"

#include <QDir>

/// A project in a home of the test's own, and the tools that act on it.
struct WorkspaceTest : testing::Test
{
    WorkspaceTest() { QDir().mkpath(project); }

    /// Prepares the disk from within the project. The script's first failure fails the test.
    void prepare(const QString &script) const
    {
        QProcessEnvironment environment;
        environment.insert(QStringLiteral("PATH"), QStringLiteral("/usr/bin:/bin"));
        environment.insert(QStringLiteral("HOME"), home);
        const QString git = QStringLiteral("git() { command git -c user.name=A -c user.email=a@b -c "
                                           "init.defaultBranch=main -c protocol.file.allow=always \"$@\"; }\n");
        const auto shell = ChildProcess::runBlocking({.program = QStringLiteral("/bin/sh"),
                                                      .arguments = {QStringLiteral("-ec"), git + script},
                                                      .folder = project,
                                                      .environment = environment,
                                                      .limit = std::chrono::seconds(60)});
        ASSERT_TRUE(shell);
        ASSERT_EQ(shell->exitCode, 0) << shell->errors.toStdString();
    }

    /// How they end, in the words for a brain, which has been told of the calls before.
    QString call(const QString &tool, const QJsonObject &args) const
    {
        HostWorkspaceTools::noteShown({}, {});
        return HostWorkspaceTools::execute(tool, args, project).toolLine();
    }
    QString call(const char *tool, const char *args) const
    {
        return call(QString::fromUtf8(tool), Json::parse(args).toObject());
    }
    /// Runs a look, and anything else as after a yes.
    QString bash(const QString &command) const
    {
        const auto judged = HostCommand::judge(command, project);
        return judged ? HostWorkspaceTools::run(*judged).toolLine()
                      : MacActionResult::failed(QStringLiteral("bash"), judged.error()).toolLine();
    }
    QByteArray contentOf(const char *name) const
    {
        return Files::read(project + u'/' + QString::fromUtf8(name)).value_or("(none)");
    }

    TestPlatform platform;
    const QString home = platform.folders.home;
    const QString project = home + QStringLiteral("/project");
    const TestVariable trash{"XDG_DATA_HOME", home.toUtf8()};
};
