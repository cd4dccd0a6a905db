#include "Perf/PerfJourney.h"
#include "Platform/DisplayCheck.h"
#include "Platform/Platform.h"
#include "Platform/TerminationSignals.h"
#include "Shell/AppDelegate.h"

#include <QApplication>

#include <csignal>
#include <cstdio>

extern "C" [[gnu::weak]] void __lsan_do_leak_check(); // only a build with sanitizers has it

/// In place of the look at the very end. A coroutine that waits for a timer, a thread or a server is held by Qt and the
/// platform, and would seem lost once they are gone. Any earlier, what only QML's own heap holds would seem so.
static void lookForLeaks()
{
    if (__lsan_do_leak_check)
        __lsan_do_leak_check();
}

static int runUntilTheEnd()
{
    AppDelegate delegate;

    const TerminationSignals signals;
    // Not quit(): that gives up as soon as one window refuses to close.
    QObject::connect(&signals, &TerminationSignals::received, qApp, [] { QCoreApplication::exit(0); });

    delegate.applicationDidFinishLaunching();
    const int result = QApplication::exec();
    delegate.applicationWillTerminate();
    return result;
}

int main(int argc, char **argv)
{
    std::signal(SIGPIPE, SIG_IGN); // whoever read our log may have left
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts); // the web engine crashes without it
    // In a Wayland session too: only X11 lets us place our windows, and let clicks through them.
    const QByteArray chosen = qgetenv("QT_QPA_PLATFORM");
    if (chosen.isEmpty() || chosen.startsWith("wayland"))
        qputenv("QT_QPA_PLATFORM", "xcb");
    if (qgetenv("QT_QPA_PLATFORM").startsWith("xcb") && !hasDisplay()) {
        std::fputs("Brillhaven needs an X11 display, and there is none here. Start it in a desktop session.\n", stderr);
        return 1;
    }
    QApplication application(argc, argv);
    if (chosen.isEmpty()) // programs that we start choose for themselves
        qunsetenv("QT_QPA_PLATFORM");
    else
        qputenv("QT_QPA_PLATFORM", chosen);
    application.setApplicationName(QStringLiteral("Brillhaven"));
    application.setQuitOnLastWindowClosed(false);

    const auto platform = Platform::ofThisSystem();
    PerfJourney::begin(PerfJourney::ID::ColdLaunch, PerfJourney::OpenPolicy::KeepExisting);
    if (!AppDelegate::applicationWillFinishLaunching())
        return 0;
    platform->openStoresOfThisSystem();
    const int result = runUntilTheEnd();
    lookForLeaks();
    return result;
}
