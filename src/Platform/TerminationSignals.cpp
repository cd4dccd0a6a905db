#include "Platform/TerminationSignals.h"

#include <QSocketNotifier>

#include <csignal>

#include <sys/eventfd.h>
#include <unistd.h>

static int signalled = -1; // a signal handler may do little more than write into it

TerminationSignals::TerminationSignals()
{
    signalled = eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK);
    auto *notifier = new QSocketNotifier(signalled, QSocketNotifier::Read, this);
    connect(notifier, &QSocketNotifier::activated, this, [this] {
        eventfd_t count = 0;
        eventfd_read(signalled, &count);
        Q_EMIT received();
    });

    struct sigaction action = {};
    action.sa_handler = [](int) { eventfd_write(signalled, 1); };
    action.sa_flags = SA_RESTART | int(SA_RESETHAND);
    for (const int signal : {SIGTERM, SIGINT})
        sigaction(signal, &action, nullptr);

    action.sa_flags = SA_RESTART; // a terminal that closes sends this one twice
    struct sigaction before = {};
    sigaction(SIGHUP, &action, &before);
    if (before.sa_handler == SIG_IGN) // started with `nohup`
        sigaction(SIGHUP, &before, nullptr);
}

#include "moc_TerminationSignals.cpp"
