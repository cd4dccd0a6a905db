#include "Platform/Linux/LinuxProcesses.h"

#include "Support.h"

#include <QDir>
#include <QFile>
#include <QProcess>
#include <QTemporaryDir>

#include <sys/wait.h>
#include <unistd.h>

// Each in a process of its own: it forks.

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// A program with an awkward name, whose file and folder vanish while it runs.
struct ProcessesTest : testing::Test
{
    const LinuxProcesses processes;
    QTemporaryDir folder;
    QProcess child;
    int id = 0;

    void start(const QStringList &arguments)
    {
        const QString program = folder.filePath(u"a) b (c"_s);
        ASSERT_TRUE(QFile::copy(u"/bin/sh"_s, program));
        ASSERT_TRUE(QDir(folder.path()).mkdir(u"work"_s));
        child.setWorkingDirectory(folder.filePath(u"work"_s));
        child.start(program, arguments);
        ASSERT_TRUE(child.waitForStarted());
        id = int(child.processId());
    }

    ~ProcessesTest() override
    {
        child.kill();
        child.waitForFinished();
    }
};

TEST_F(ProcessesTest, describesARunningProgram)
{
    const QDateTime before = QDateTime::currentDateTimeUtc();
    QProcessEnvironment environment;
    environment.insert(u"CODEX_HOME"_s, u"/srv/a=b"_s);
    environment.insert(u"TOKEN"_s, u"secret"_s);
    child.setProcessEnvironment(environment);
    start({u"-c"_s, u"read line"_s, u""_s, u"last"_s});
    ASSERT_TRUE(QFile::remove(child.program()));
    ASSERT_TRUE(QDir(folder.path()).rmdir(u"work"_s));

    EXPECT_TRUE(processes.all().contains(id));
    EXPECT_TRUE(processes.isAlive(id));
    EXPECT_EQ(processes.executable(id), child.program());
    EXPECT_EQ(processes.folder(id), folder.filePath(u"work"_s));
    EXPECT_EQ(processes.arguments(id), (QStringList{child.program(), u"-c"_s, u"read line"_s, u"last"_s}));

    EXPECT_EQ(processes.environment(id, {u"CODEX_HOME"_s, u"HOME"_s}).value().toStringList(), QStringList(u"CODEX_HOME=/srv/a=b"_s));

    const auto status = processes.status(id);
    ASSERT_TRUE(status);
    EXPECT_EQ(status->parent, getpid());
    EXPECT_EQ(status->user, getuid());
    EXPECT_FALSE(status->isZombie);
    EXPECT_GT(status->startTicks, 0u);
    EXPECT_LT(std::abs(before.msecsTo(status->startedAt)), 2000);
}

TEST_F(ProcessesTest, givesNoEndlessArguments)
{
    start(QStringList{u"-c"_s, u"read line"_s} + QStringList(253, u"more"_s));
    EXPECT_EQ(processes.arguments(id), std::nullopt);
}

TEST_F(ProcessesTest, knowsTheEndedAndTheGone)
{
    const pid_t ended = fork();
    if (ended == 0)
        _exit(0);
    siginfo_t end{};
    ASSERT_EQ(waitid(P_PID, id_t(ended), &end, WEXITED | WNOWAIT), 0);
    const auto status = processes.status(ended);
    ASSERT_TRUE(status);
    EXPECT_TRUE(status->isZombie);
    EXPECT_EQ(processes.arguments(ended), std::nullopt);

    waitpid(ended, nullptr, 0);
    EXPECT_FALSE(processes.status(ended));
    EXPECT_FALSE(processes.isAlive(ended));
    EXPECT_FALSE(processes.isAlive(0)) << "that would be our own group";
}

TEST_F(ProcessesTest, tellsWhoShowsATerminal)
{
    child.start(u"script"_s, {u"-qc"_s, u"sleep 60"_s, u"/dev/null"_s});
    ASSERT_TRUE(child.waitForStarted());
    EXPECT_TRUE(waitUntil([&] { return processes.showsTerminal(int(child.processId())); }));
    EXPECT_FALSE(processes.showsTerminal(getpid()));
}
