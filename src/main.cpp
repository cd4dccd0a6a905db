#include "Perf/PerfJourney.h"
#include "Platform/BrillhavenIdentity.h"
#include "Platform/DesktopScale.h"
#include "Platform/DisplayCheck.h"
#include "Platform/Facilities/Logout.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenResourceBundle.h"
#include "Platform/TerminationSignals.h"
#include "Settings/BrillhavenSettings.h"
#include "Shell/AppDelegate.h"

#include <QApplication>
#include <QIcon>
#include <QLocale>
#include <QThread>

#include <atomic>
#include <condition_variable>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <mutex>
#include <optional>
#include <string_view>
#include <thread>

#include <unistd.h>

using namespace std::chrono_literals;

extern "C" [[gnu::weak]] void __lsan_do_leak_check(); // only a build with sanitizers has it

/// In place of the look at the very end. A coroutine that waits for a timer, a thread or a server is held by Qt and the
/// platform, and would seem lost once they are gone. Any earlier, what only QML's own heap holds would seem so.
static void lookForLeaks()
{
    if (__lsan_do_leak_check)
        __lsan_do_leak_check();
}

/// While it exists, the end of the program may take some seconds, then it comes all the same. A read from a network
/// folder that is gone never returns, and would keep the next start waiting. The stores save by themselves meanwhile.
class EndLimit
{
public:
    explicit EndLimit(int result)
        : m_watch([result](const std::stop_token &isOver) {
              std::mutex guard;
              std::unique_lock lock(guard);
              std::condition_variable_any().wait_for(lock, isOver, 8s, [] { return false; });
              if (!isOver.stop_requested()) {
                  log(u"[Brillhaven] something doesn't end: leaving it behind");
                  _exit(result);
              }
          })
    {
    }

private:
    std::jthread m_watch;
};

static QtMessageHandler usualMessageHandler = nullptr;

enum class Stage { Start, Use, End };
static std::atomic stage = Stage::Start;

/// The session manager waits for this. The end of the display may cut off all that comes after.
static void saveBeforeLogout()
{
    Q_EMIT Logout::shared().announced();
    BrillhavenSettings::liveStore().flush();
}

/// When the X server has gone, as at a logout, two threads notice it and call exit(), which destroys what the others
/// still use. Here what the user has just typed is kept, what is just being saved gets a moment, and then all ends at
/// once.
static void endWithTheDisplay(QtMsgType type, const QMessageLogContext &context, const QString &message)
{
    usualMessageHandler(type, context, message);
    if (!message.startsWith(QLatin1StringView("The X11 connection broke")))
        return;
    const Stage reached = stage;
    if (reached == Stage::Use && QThread::currentThread() == qApp->thread()) {
        stage = Stage::Start; // once is enough, if what is saved asks the display too
        saveBeforeLogout();
    }
    std::this_thread::sleep_for(500ms);
    _exit(reached == Stage::End ? EXIT_SUCCESS : EXIT_FAILURE);
}

/// What it says is English, so its dates and digits are too. How the user counts hours and begins his week stays.
static void speakEnglish()
{
    // Not `setlocale`, which doesn't know what the system has no files for.
    for (const char *name : {"LC_ALL", "LC_TIME", "LANG"}) {
        const QString wanted = qEnvironmentVariable(name);
        if (wanted.isEmpty())
            continue;
        if (const QLocale times(wanted); times.language() != QLocale::C)
            QLocale::setDefault(QLocale(QLocale::English, times.territory()));
        break;
    }
}

/// What needs neither a display nor a running program.
static bool answersAtOnce(std::string_view option)
{
    if (option == "--version" || option == "-v")
        std::printf("Brillhaven %s\n", BrillhavenIdentity::version());
    else if (option == "--help" || option == "-h")
        std::puts("Usage: brillhaven\n\n"
                  "Starts Brillhaven, or opens the panel of the one that runs. Quit it from its tray menu,\n"
                  "or below the tabs of its settings.\n\n"
                  "  --help     this text\n"
                  "  --version  the version");
    else
        return false;
    return true;
}

static int runUntilTheEnd()
{
    std::optional<EndLimit> limit; // outlives all windows and pages: one that hangs must not keep the program
    AppDelegate delegate;

    const TerminationSignals signals;
    // Not quit(): that gives up as soon as one window refuses to close.
    QObject::connect(&signals, &TerminationSignals::received, qApp, [] { QCoreApplication::exit(0); });
    // Each session manager asks for one of them, or for both.
    QObject::connect(qApp, &QGuiApplication::commitDataRequest, &delegate, saveBeforeLogout);
    QObject::connect(qApp, &QGuiApplication::saveStateRequest, &delegate, saveBeforeLogout);

    delegate.applicationDidFinishLaunching();
    stage = Stage::Use;
    const int result = QApplication::exec();
    stage = Stage::End;
    limit.emplace(result);
    delegate.applicationWillTerminate();
    return result;
}

static int runOnDisplay(int argc, char **argv)
{
    std::signal(SIGPIPE, SIG_IGN); // whoever read our log may have left
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts); // the web engine crashes without it
    // In a Wayland session too: only X11 lets us place our windows, and let clicks through them.
    const QByteArray chosen = qgetenv("QT_QPA_PLATFORM");
    if (chosen.isEmpty() || chosen.startsWith("wayland"))
        qputenv("QT_QPA_PLATFORM", "xcb");
    if (qgetenv("QT_QPA_PLATFORM").startsWith("xcb") && !hasDisplay()) {
        std::fputs(qEnvironmentVariableIsSet("WAYLAND_DISPLAY")
                       ? "Brillhaven needs Xwayland, and this desktop runs without it. Install it, then log in again.\n"
                       : "Brillhaven needs an X11 display, and there is none here. Start it in a desktop session.\n",
                   stderr);
        return 1;
    }
    const bool isScaleGiven = qEnvironmentVariableIsSet("QT_SCALE_FACTOR");
    if (!isScaleGiven)
        qputenv("QT_SCALE_FACTOR", QByteArray::number(scaleUnknownToQt()));
    std::optional<EndLimit> limit; // outlives the platform, which waits for what still runs: a look into a folder
    QApplication application(argc, argv);
    if (argc > 1) { // Qt has taken out its own options and the session manager's
        std::fprintf(stderr, "Brillhaven doesn't know \"%s\". Try: brillhaven --help\n", argv[1]);
        return 2;
    }
    speakEnglish();
    if (!isScaleGiven) // programs that we start find out for themselves
        qunsetenv("QT_SCALE_FACTOR");
    if (chosen.isEmpty()) // programs that we start choose for themselves
        qunsetenv("QT_QPA_PLATFORM");
    else
        qputenv("QT_QPA_PLATFORM", chosen);
    usualMessageHandler = qInstallMessageHandler(endWithTheDisplay);
    application.setApplicationName(QStringLiteral("Brillhaven"));
    application.setDesktopFileName(BrillhavenIdentity::bundleID); // by it desktops know name and icon
    application.setQuitOnLastWindowClosed(false);

    const auto platform = Platform::ofThisSystem();
    if (const auto resources = BrillhavenResourceBundle::locate(platform->bundle))
        application.setWindowIcon(QIcon(resources->resourceFolder + QStringLiteral("/AppIcon.png")));
    PerfJourney::begin(PerfJourney::ID::ColdLaunch, PerfJourney::OpenPolicy::KeepExisting);
    if (!AppDelegate::applicationWillFinishLaunching())
        return 0;
    platform->openStoresOfThisSystem();
    const int result = runUntilTheEnd();
    lookForLeaks();
    limit.emplace(result);
    application.disconnect(SIGNAL(destroyed(QObject *))); // by which Qt would wait for a name server that is silent
    return result;
}

int main(int argc, char **argv)
{
    for (int at = 1; at < argc; ++at) {
        if (answersAtOnce(argv[at]))
            return 0;
    }
    _exit(runOnDisplay(argc, argv)); // all is saved, and Qt would still wait for that name server
}
