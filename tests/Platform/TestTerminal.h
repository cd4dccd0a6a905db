#pragma once

#include "Platform/Children/ShellWord.h"
#include "Platform/Linux/Children/Child.h"
#include "Platform/Storage/Files.h"

#include <QProcess>

#include <csignal>
#include <cstdlib>

#include <fcntl.h>
#include <sys/ioctl.h>

/// A script in the place of an agent: it takes single keys, and by default writes them to a file.
struct Recorder
{
    QString place; ///< the path of its files, without their endings

    QString script(const QString &program = QStringLiteral("cat")) const
    {
        return QStringLiteral("stty raw -echo; echo $$ >%1.pid; exec %2 >%1.got").arg(ShellWord::quoted(place), program);
    }
    int pid() const { return Files::read(place + QStringLiteral(".pid")).value_or(QByteArray()).trimmed().toInt(); }
    QByteArray got() const { return Files::read(place + QStringLiteral(".got")).value_or(QByteArray()); }
};

/// A terminal without a window, whose host is this process. All that runs in it ends with it.
class TestTerminal
{
public:
    TestTerminal(const QString &folder, const QStringList &command)
    {
        ::unlockpt(m_end);
        m_leader.setChildProcessModifier([path = QByteArray(::ptsname(m_end))] {
            for (const int ignored : {SIGHUP, SIGINT, SIGQUIT}) // where the tests run in the background
                ::signal(ignored, SIG_DFL);
            ::setsid();
            const int device = ::open(path.constData(), O_RDWR);
            ::ioctl(device, TIOCSCTTY, 0);
            for (const int standard : {0, 1, 2})
                ::dup2(device, standard);
        });
        QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
        environment.insert(QStringLiteral("HOME"), folder);
        m_leader.setProcessEnvironment(environment);
        m_leader.setWorkingDirectory(folder);
        m_leader.start(command.first(), command.mid(1));
        m_leader.waitForStarted();
    }
    ~TestTerminal()
    {
        m_end = Descriptor();
        m_leader.waitForFinished(1000);
    }

    void type(const QString &keys) const
    {
        const QByteArray bytes = keys.toUtf8();
        std::ignore = ::write(m_end, bytes.constData(), size_t(bytes.size()));
    }

private:
    Descriptor m_end{::posix_openpt(O_RDWR | O_NOCTTY | O_CLOEXEC)};
    QProcess m_leader;
};

/// An xterm that runs a recorder.
struct TestXterm : Recorder
{
    explicit TestXterm(const QString &place) : Recorder{place}
    {
        process.start(QStringLiteral("xterm"), QStringLiteral("-T agent -e sh -c").split(u' ') << script());
    }
    ~TestXterm()
    {
        process.terminate();
        process.waitForFinished(2000);
    }

    QProcess process;
};
