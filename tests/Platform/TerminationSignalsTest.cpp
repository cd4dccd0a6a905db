#include "Platform/TerminationSignals.h"

#include <QEventLoop>
#include <gtest/gtest.h>

#include <csignal>

// Each in a process of its own: it sends itself signals.

TEST(TerminationSignals, leaveTimeToEndWhenTheTerminalCloses)
{
    std::signal(SIGHUP, SIG_DFL);
    const TerminationSignals signals;
    QEventLoop loop;
    QObject::connect(&signals, &TerminationSignals::received, &loop, &QEventLoop::quit);
    std::raise(SIGHUP);
    std::raise(SIGHUP); // once by the shell, once by the system
    loop.exec();
}
