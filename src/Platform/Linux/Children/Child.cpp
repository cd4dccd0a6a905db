#include "Platform/Linux/Children/Child.h"

#include <QFile>

#include <algorithm>
#include <array>
#include <cerrno>
#include <csignal>
#include <vector>

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/ioctl.h>
#include <sys/mman.h>
#include <sys/syscall.h>
#include <sys/wait.h>

using namespace std::chrono;

namespace {

/// Texts in the form that the system takes: a list of pointers with a null at its end.
class SystemTexts
{
public:
    explicit SystemTexts(const QStringList &texts)
    {
        for (const QString &text : texts)
            m_texts.push_back(QFile::encodeName(text));
        for (QByteArray &text : m_texts)
            m_pointers.push_back(text.data());
        m_pointers.push_back(nullptr);
    }

    char *const *data() const { return m_pointers.data(); }

private:
    std::vector<QByteArray> m_texts;
    std::vector<char *> m_pointers;
};

/// The program's input as a file in memory: unlike a pipe, that takes all of it at once, whether or not the program
/// reads.
Descriptor inputWith(const QByteArray &text)
{
    if (text.isEmpty())
        return Descriptor(::open("/dev/null", O_RDONLY | O_CLOEXEC));
    Descriptor input(::memfd_create("input", MFD_CLOEXEC));
    if (input >= 0 && ::pwrite(input, text.constData(), size_t(text.size()), 0) != text.size())
        return Descriptor();
    return input;
}

/// The reading and the writing end of a new pipe.
std::pair<Descriptor, Descriptor> newPipe()
{
    std::array<int, 2> ends{-1, -1};
    if (::pipe2(ends.data(), O_CLOEXEC) != 0)
        ends = {-1, -1};
    return {Descriptor(ends[0]), Descriptor(ends[1])};
}

} // namespace

Child::Child(const ChildProcess::Command &command, int errorsFile)
    : m_output{.limit = command.keptOutput, .keepsEnd = command.keepsEnd},
      m_errors{.limit = command.keptOutput, .keepsEnd = command.keepsEnd},
      m_problem(start(command, errorsFile))
{
}

Child::~Child()
{
    siginfo_t end{};
    if (m_id > 0)
        ::waitid(P_PID, id_t(m_id), &end, WEXITED | WNOHANG);
}

int Child::start(const ChildProcess::Command &command, int errorsFile)
{
    const Descriptor input = inputWith(command.input);
    auto [output, outputEnd] = newPipe();
    auto [errors, errorsEnd] = command.mergesErrors ? std::pair<Descriptor, Descriptor>() : newPipe();
    const int inputSource = command.inputFile >= 0 ? command.inputFile : int(input);
    const int outputTarget = command.outputFile >= 0 ? command.outputFile : int(outputEnd);
    const int errorsTarget = errorsFile >= 0 ? errorsFile : command.mergesErrors ? outputTarget : int(errorsEnd);
    if (inputSource < 0 || outputTarget < 0 || errorsTarget < 0)
        return errno;

    posix_spawn_file_actions_t files;
    ::posix_spawn_file_actions_init(&files);
    ::posix_spawn_file_actions_adddup2(&files, inputSource, STDIN_FILENO);
    ::posix_spawn_file_actions_adddup2(&files, outputTarget, STDOUT_FILENO);
    ::posix_spawn_file_actions_adddup2(&files, errorsTarget, STDERR_FILENO);
    ::posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    // Opened by name, a terminal becomes the program's own: it then hangs up on the program even if Brillhaven is
    // killed.
    if (std::array<char, 64> terminal; ::ttyname_r(inputSource, terminal.data(), terminal.size()) == 0)
        ::posix_spawn_file_actions_addopen(&files, STDIN_FILENO, terminal.data(), O_RDWR, 0);
    if (!command.folder.isEmpty())
        ::posix_spawn_file_actions_addchdir_np(&files, QFile::encodeName(command.folder).constData());

    // In a session of its own the program can't reach the terminal that Brillhaven was started in, and wait for a
    // password there.
    posix_spawnattr_t manner;
    ::posix_spawnattr_init(&manner);
    sigset_t signals;
    ::sigemptyset(&signals);
    ::posix_spawnattr_setsigmask(&manner, &signals);
    ::sigfillset(&signals);
    ::posix_spawnattr_setsigdefault(&manner, &signals);
    ::posix_spawnattr_setflags(&manner, POSIX_SPAWN_SETSID | POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETSIGDEF);

    const SystemTexts arguments(QStringList(command.program) + command.arguments);
    const SystemTexts environment(command.environment.toStringList());
    const int problem =
        ::posix_spawn(&m_id, arguments.data()[0], &files, &manner, arguments.data(), environment.data());
    ::posix_spawnattr_destroy(&manner);
    ::posix_spawn_file_actions_destroy(&files);
    if (problem != 0) {
        m_id = 0;
        return problem;
    }

    m_end = Descriptor(int(::syscall(SYS_pidfd_open, m_id, 0)));
    if (m_end < 0) {
        const int reason = errno;
        signalGroup(SIGKILL);
        result(); // leaves no zombie
        return reason;
    }
    m_output.source = std::move(output);
    m_errors.source = std::move(errors);
    return 0;
}

void Child::watch(Moment deadline, const std::function<bool()> &isOver, int wake)
{
    for (bool isLastLook = false; !isLastLook && !isOver();) {
        const auto left = ceil<milliseconds>(deadline - steady_clock::now());
        isLastLook = left <= 0ms;
        std::array<pollfd, 4> waits{{{m_output.source, POLLIN, 0},
                                     {m_errors.source, POLLIN, 0},
                                     {m_hasEnded ? -1 : int(m_end), POLLIN, 0},
                                     {wake, POLLIN, 0}}};
        if (::poll(waits.data(), waits.size(), int(std::clamp<milliseconds>(left, 0ms, 1h).count())) <= 0)
            continue;
        if (waits[0].revents)
            m_output.read();
        if (waits[1].revents)
            m_errors.read();
        if (waits[2].revents)
            m_hasEnded = true;
    }
}

void Child::signalGroup(int signal) const
{
    if (m_id > 0) // 0 would be Brillhaven's own group
        ::kill(-m_id, signal);
}

ChildProcess::Finished Child::result()
{
    for (Output *output : {&m_output, &m_errors}) {
        output->readRest();
        output->letOthersWriteOn();
    }
    siginfo_t end{};
    ::waitid(P_PID, id_t(m_id), &end, WEXITED);
    m_id = 0;
    const int exitCode = end.si_code == CLD_EXITED ? end.si_status : 128 + end.si_status;
    return {.exitCode = exitCode, .output = m_output.kept, .errors = m_errors.kept};
}

qsizetype Child::Output::read()
{
    std::array<char, 65536> block;
    const auto count = ::read(source, block.data(), block.size());
    if (count > 0) {
        kept.append(block.data(), keepsEnd ? count : std::min<qsizetype>(count, limit - kept.size()));
        kept.remove(0, kept.size() - limit);
    } else if (count == 0 || errno != EINTR) {
        source = Descriptor();
    }
    return count;
}

/// Takes what is there and waits for no more: a program left running may hold the output open, or write without end.
void Child::Output::readRest()
{
    int left = 0;
    if (source >= 0)
        ::ioctl(source, FIONREAD, &left);
    for (qsizetype count = 1; left > 0 && count > 0; left -= int(count))
        count = read();
}

/// A program left running would end at its next word if nobody read that. `cat` does, until the last of them has ended.
void Child::Output::letOthersWriteOn() const
{
    pollfd writers{source, 0, 0};
    if (source < 0 || ::poll(&writers, 1, 0) != 0) // it hangs up once nobody can write
        return;
    const Descriptor nowhere(::open("/dev/null", O_WRONLY | O_CLOEXEC));
    (void)ChildProcess::runBlocking({.program = QStringLiteral("/usr/bin/setsid"),
                                     .arguments = {QStringLiteral("--fork"), QStringLiteral("/usr/bin/cat")},
                                     .mergesErrors = true,
                                     .inputFile = source,
                                     .outputFile = nowhere});
}
