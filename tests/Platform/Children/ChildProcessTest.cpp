#include "Platform/Children/ChildProcess.h"

#include "Platform/Children/PipedProcess.h"
#include "Support.h"
#include "TestPlatform.h"

#include <QDir>
#include <QFile>

#include <csignal>

#include <fcntl.h>
#include <poll.h>
#include <sys/stat.h>
#include <unistd.h>

// Each in a process of its own: it kills programs.

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

using ChildProcess::Command;
using ChildProcess::Failure;

static Command shell(const QString &script, const QStringList &arguments = {})
{
    return {.program = u"/bin/sh"_s, .arguments = QStringList{u"-c"_s, script, u"sh"_s} + arguments};
}

/// Tells when every program that was given its path as output has ended, with no need to look for processes.
class Leash
{
public:
    Leash()
    {
        ::mkfifo(path().toUtf8().constData(), 0600);
        m_end = ::open(path().toUtf8().constData(), O_RDONLY | O_NONBLOCK);
    }
    ~Leash() { ::close(m_end); }

    QString path() const { return m_folder.filePath(u"leash"_s); }
    bool waitForStart() const { return waitFor(POLLIN); }
    bool waitForEnd() const { return waitFor(POLLHUP); }

private:
    bool waitFor(short event) const
    {
        pollfd end{m_end, event, 0};
        return ::poll(&end, 1, int(std::chrono::milliseconds(patience).count())) == 1 && (end.revents & event);
    }

    QTemporaryDir m_folder;
    int m_end;
};

TEST(ChildProcess, answersWithExitCodeAndOutputs)
{
    const TestPlatform platform;
    Command command = shell(u"cat; echo $ONLY$HOME >&2; pwd; exit 3"_s);
    command.input = "käse; $(date)\n";
    command.folder = u"/usr"_s;
    command.environment = QProcessEnvironment();
    command.environment.insert(u"ONLY"_s, u"this"_s);

    const auto apart = wait(ChildProcess::run(command));
    ASSERT_TRUE(apart);
    EXPECT_EQ(apart->exitCode, 3);
    EXPECT_EQ(apart->output, "käse; $(date)\n/usr\n");
    EXPECT_EQ(apart->errors, "this\n");

    command.mergesErrors = true;
    EXPECT_EQ(ChildProcess::runBlocking(command)->output, "käse; $(date)\nthis\n/usr\n");
    EXPECT_EQ(ChildProcess::runBlocking(shell(u"kill -9 $$"_s))->exitCode, 128 + 9);
}

TEST(ChildProcess, standsStillNeitherForInputNorForOutput)
{
    Command command = shell(u"head -c 3000000 /dev/zero; echo end >&2"_s);
    command.input = QByteArray(3'000'000, 'x'); // never read
    command.keptOutput = 1000;
    const auto ended = ChildProcess::runBlocking(command);
    ASSERT_TRUE(ended);
    EXPECT_EQ(ended->output.size(), 1000);
    EXPECT_EQ(ended->errors, "end\n");
}

TEST(ChildProcess, doesNotWaitForWhatTheProgramLeavesRunning)
{
    const Leash leash;
    const auto ended = ChildProcess::runBlocking(shell(
        u"(while kill -0 $$; do sleep .01; done 2>/dev/null; sleep .1; echo word; echo word >&2; echo >$1; sleep 30) & echo $!"_s, {leash.path()}));
    ASSERT_TRUE(ended);
    const int left = ended->output.trimmed().toInt();
    ASSERT_GT(left, 0);
    EXPECT_TRUE(leash.waitForStart()) << "it may write on";
    EXPECT_EQ(::kill(left, SIGKILL), 0);
}

TEST(ChildProcess, endsTheProgramAndItsChildrenAtTheLimit)
{
    const Leash leash;
    Command command = shell(u"trap '' TERM; echo half; echo >$1; sleep 300 >$1 & wait; wait"_s, {leash.path()});
    command.limit = 2s;
    const auto ended = ChildProcess::runBlocking(command);
    ASSERT_FALSE(ended);
    EXPECT_EQ(ended.error().kind, Failure::TimedOut);
    EXPECT_EQ(ended.error().sentence, u"sh took too long and was stopped."_s);
    EXPECT_EQ(ended.error().output, "half\n");
    EXPECT_TRUE(leash.waitForEnd());
}

TEST(ChildProcess, endsTheProgramWhenNobodyWantsItAnyMore)
{
    auto platform = std::make_unique<TestPlatform>();
    std::stop_source stop;
    const std::function<void()> reasons[] = {[&] { stop.request_stop(); }, [&] { platform.reset(); }};
    for (const auto &giveUp : reasons) {
        const Leash leash;
        stop = std::stop_source();
        auto running = ChildProcess::run(shell(u"exec >$1; echo; sleep 300"_s, {leash.path()}), stop.get_token());
        EXPECT_TRUE(leash.waitForStart());
        giveUp();
        const auto ended = wait(std::move(running));
        ASSERT_FALSE(ended);
        EXPECT_EQ(ended.error().kind, Failure::Cancelled);
        EXPECT_TRUE(leash.waitForEnd());
    }
}

TEST(ChildProcess, saysAtOnceWhyItDoesNotStart)
{
    const struct { Command command; QString sentence; } cases[] = {
        {{.program = u"/nowhere/tool"_s}, u"tool could not be started: No such file or directory."_s},
        {{.program = u"/etc/passwd"_s}, u"passwd could not be started: Permission denied."_s},
        {{.program = u"sh"_s, .folder = u"/bin"_s}, u"sh could not be started: No such file or directory."_s},
        {{.program = u"/bin/sh"_s, .folder = u"/nowhere"_s}, u"sh could not be started: there is no folder /nowhere."_s},
        {{.program = {}}, u"The program could not be started: No such file or directory."_s},
    };
    for (const auto &[command, sentence] : cases) {
        const auto ended = ChildProcess::runBlocking(command);
        ASSERT_FALSE(ended) << sentence.toStdString();
        EXPECT_EQ(ended.error().kind, Failure::NotStarted);
        EXPECT_EQ(ended.error().sentence, sentence);
    }
}

TEST(PipedProcess, diesWithUs)
{
    TestPlatform platform;
    const QString signalOfOurDeath = u"import ctypes; s = ctypes.c_int(); ctypes.CDLL(None).prctl(2, ctypes.byref(s)); print(s.value)"_s;
    PipedProcess python(u"/usr/bin/python3"_s, {u"-c"_s, signalOfOurDeath}, QProcessEnvironment::systemEnvironment());
    QByteArray output;
    QObject::connect(&python, &PipedProcess::received, [&output](const QByteArray &bytes) { output += bytes; });
    EXPECT_TRUE(waitUntil([&] { return !python.isRunning(); }));
    EXPECT_EQ(output.trimmed().toInt(), SIGKILL);
}

TEST(ChildProcess, getsNoneOfOurOpenFiles)
{
    const int ours = ::open("/dev/null", O_RDONLY);
    const auto looked = ChildProcess::runBlocking(shell(u"test -e /proc/self/fd/$1"_s, {QString::number(ours)}));
    ::close(ours);
    EXPECT_EQ(looked->exitCode, 1);
}

TEST(ChildProcess, findsProgramsOfTheUserThatTheSearchPathLacks)
{
    const TestPlatform platform;
    const QString folder = platform.folders.home + u"/.local/bin"_s;
    QDir().mkpath(folder);
    for (const QString &name : {u"sh"_s, u"garden-tool"_s}) {
        QFile program(folder + u'/' + name);
        ASSERT_TRUE(program.open(QIODevice::WriteOnly));
        program.setPermissions(QFile::ReadOwner | QFile::ExeOwner);
    }
    EXPECT_EQ(ChildProcess::find(u"garden-tool"_s), folder + u"/garden-tool"_s);
    EXPECT_TRUE(ChildProcess::find(u"sh"_s).endsWith(u"bin/sh"_s));
    EXPECT_FALSE(ChildProcess::find(u"sh"_s).startsWith(folder));
    EXPECT_EQ(ChildProcess::find(u"no-such-tool"_s), u""_s);
}

TEST(ChildProcess, aDetachedProgramInheritsNoDescriptor)
{
    const TestPlatform platform;
    const QString verdict = platform.folders.home + "/verdict"_L1;
    const int open = ::fcntl(STDERR_FILENO, F_DUPFD, 200);
    const QString script = uR"(test -e /proc/$$/fd/$1 && touch "$0.inherited"; touch "$0")"_s;
    ASSERT_TRUE(ChildProcess::startDetached(u"/bin/sh"_s, {u"-c"_s, script, verdict, QString::number(open)}));
    EXPECT_TRUE(waitUntil([&] { return QFile::exists(verdict); }));
    EXPECT_FALSE(QFile::exists(verdict + ".inherited"_L1));
    ::close(open);
}
