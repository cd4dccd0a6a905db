#include "Platform/TerminationSignals.h"

#include <QCoreApplication>
#include <QEvent>
#include <QSocketNotifier>

#include <csignal>

#include <X11/ICE/ICElib.h>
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

    // This is called when the session manager has gone. By default it would call exit(), also while the program is
    // ending.
    IceSetIOErrorHandler([](IceConn) { eventfd_write(signalled, 1); });
    QCoreApplication::instance()->installEventFilter(this);
}

/// The session manager asks the program to end. Qt would ask each window, and not end if one refuses.
bool TerminationSignals::eventFilter(QObject *watched, QEvent *event)
{
    if (watched != QCoreApplication::instance() || event->type() != QEvent::Quit)
        return false;
    Q_EMIT received();
    return true;
}

#include "moc_TerminationSignals.cpp"
