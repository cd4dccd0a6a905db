/*
 * Turns a request into an application that is brought to the front or started, and tells in the
 * result which of the two happened. An identifier has a step of its own; a name goes through
 * window titles, the table of spoken names, the installed applications and at last the running
 * ones. The first step that knows the name decides. Steps that know an identifier try to activate
 * a running program before they start one, so that no second copy opens needlessly.
 */
#include "Windows/ApplicationOpening.h"

#include "Desktop/Control/DesktopSafetyPolicy.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

constexpr auto action = "open_app"_L1;

namespace {

struct Name
{
    QStringView spoken, bundleIdentifier;
};

// Spoken names must be in lower case here, since `openByName` compares them with the lowered
// request: "Google Chrome" becomes "google chrome" and gives `com.google.Chrome`. Two names may
// share an identifier, but a name needs only one row, as the search stops at the first.
constexpr Name names[] = {
    {u"finder", u"com.apple.finder"},
    {u"safari", u"com.apple.Safari"},
    {u"chrome", u"com.google.Chrome"},
    {u"google chrome", u"com.google.Chrome"},
    {u"cursor", u"com.todesktop.230313mzl4w4u92"},
    {u"imovie", u"com.apple.iMovieApp"},
    {u"i movie", u"com.apple.iMovieApp"},
    {u"notes", u"com.apple.Notes"},
    {u"messages", u"com.apple.MobileSMS"},
    {u"mail", u"com.apple.mail"},
    {u"music", u"com.apple.Music"},
    {u"photos", u"com.apple.Photos"},
    {u"preview", u"com.apple.Preview"},
    {u"xcode", u"com.apple.dt.Xcode"},
    {u"system settings", u"com.apple.systempreferences"},
    {u"settings", u"com.apple.systempreferences"},
    {u"activity monitor", u"com.apple.ActivityMonitor"},
    {u"textedit", u"com.apple.TextEdit"},
    {u"calculator", u"com.apple.calculator"},
};

} // namespace

static Applications &applications()
{
    return *Platform::current().applications;
}

// A program can be in both lists. Searches take the first match, so the entry from `withWindows`
// has to come first.
static QList<RunningApplication> runningApplications()
{
    return applications().withWindows() + applications().running();
}

// Looks through the whole list by identifier before it tries the path. An empty `place` turns the
// second search off; otherwise it would match a program whose path is empty too.
static std::optional<RunningApplication> runningApp(const QString &bundleIdentifier, const QString &place)
{
    const QList<RunningApplication> running = runningApplications();
    auto found = std::ranges::find(running, bundleIdentifier, &RunningApplication::bundleIdentifier);
    if (found == running.end() && !place.isEmpty())
        found = std::ranges::find(running, place, &RunningApplication::bundlePath);
    return found == running.end() ? std::nullopt : std::optional(*found);
}

static MacActionResult done(const QString &verb, const QString &request, const QString &bundleIdentifier,
                            const QString &mode)
{
    // For a program that this desktop lacks, such as Safari, the user gets a similar one, and is told its name.
    const QString name = applications().nameOf(bundleIdentifier);
    const QString label = name.isEmpty() ? request : name;
    return {
        .action = action, .detail = u"%1 %2."_s.arg(verb, label), .evidence = {{u"mode"_s, mode}, {u"label"_s, label}}};
}

MacActionResult MacAppLauncher::launch(const QString &bundleIdentifier, const QString &label)
{
    // The installed place lets a program be found that runs under another identifier than the one
    // asked for.
    const auto running = runningApp(bundleIdentifier, applications().installed(bundleIdentifier));
    // A program that can't be activated isn't a failure yet: it goes on to be started like one
    // that doesn't run.
    if (running && applications().activate(running->pid))
        return done(u"Activated"_s, label, bundleIdentifier, u"activate"_s);
    if (applications().launch(bundleIdentifier))
        return done(u"Opened"_s, label, bundleIdentifier, u"open-cli"_s);
    return MacActionResult::failed(action, u"Could not open %1."_s.arg(label), {}, {{u"label"_s, label}});
}

std::optional<MacActionResult> MacAppLauncher::activateRunningBundle(const QString &bundleIdentifier,
                                                                     const QString &label)
{
    // Without a place only the identifier counts. Nothing is started here, so that the caller can
    // choose what to do next.
    const auto running = runningApp(bundleIdentifier, {});
    if (!running || !applications().activate(running->pid))
        return {};
    MacActionResult result = done(u"Activated"_s, label, bundleIdentifier, u"activate"_s);
    result.evidence.insert(u"bundle"_s, bundleIdentifier);
    return result;
}

std::optional<MacActionResult> MacAppLauncher::openByIdentifier(const QString &request)
{
    // The test for a dot spares plain names such as "Notes" the lookup, and leaves them to the
    // later steps.
    if (!request.contains(u'.') || applications().installed(request).isEmpty())
        return {};
    const auto activated = activateRunningBundle(request, request);
    return activated ? *activated : launch(request, request);
}

/// "Word" is LibreOffice Writer here, as a brain knows once it sees the names.
static QString choices()
{
    return u"If one of these is meant, open it: %1."_s.arg(applications().installedNames().join(u", "_s));
}

static MacActionResult openFromTable(const QString &bundleIdentifier, const QString &request)
{
    if (const auto activated = MacAppLauncher::activateRunningBundle(bundleIdentifier, request))
        return *activated;
    // The table also names programs that may not be installed. A running one was activated above
    // without this check, but only an installed one is started.
    if (!applications().installed(bundleIdentifier).isEmpty())
        return MacAppLauncher::launch(bundleIdentifier, request);
    return MacActionResult::failed(action, u"Couldn't find app for \"%1\"."_s.arg(request), choices(),
                                   {{u"wanted"_s, bundleIdentifier}});
}

/// By a window's title, or the program's name at its end: an office has one process for all its programs, which passes for
/// the one in front, and would open another, empty window.
static bool activateTitled(const QString &request)
{
    Windows &windows = *Platform::current().windows;
    for (const DesktopWindow &window : windows.all()) {
        // The separator before the title lets the request be the whole title or its last part:
        // "libreoffice calc" finds "Budget.ods - LibreOffice Calc", while "calc" does not. A title
        // without " - " never counts.
        const bool isTitled = window.layer == 0 && window.title.contains(" - "_L1)
            && (" - "_L1 + window.title).endsWith(" - "_L1 + request, Qt::CaseInsensitive);
        if (isTitled) {
            windows.activate(window.id);
            return true;
        }
    }
    return false;
}

MacActionResult MacAppLauncher::openByName(const QString &request)
{
    if (activateTitled(request))
        return done(u"Activated"_s, request, {}, u"activate"_s);
    const QString spoken = request.toLower();
    // A row settles the matter: if its program can't be opened, that failure is returned and the
    // steps below aren't tried.
    if (const auto *row = std::ranges::find(names, QStringView(spoken), &Name::spoken); row != std::end(names))
        return openFromTable(row->bundleIdentifier.toString(), request);
    if (const QString installed = applications().identifierNamed(request); !installed.isEmpty())
        return launch(installed, request);

    const QList<RunningApplication> running = runningApplications();
    // Part of a name is enough here, so "fire" finds "Firefox". The check in `openApplication` saw
    // only the request, which may be a harmless part of a keyring program's name, so the full name
    // and identifier are checked too.
    const auto match = std::ranges::find_if(running, [&](const RunningApplication &application) {
        return application.name.contains(request, Qt::CaseInsensitive)
            && !Text::containsAny(QString(application.name + application.bundleIdentifier).toLower(),
                                  DesktopSafetyPolicy::keyringPrograms)
            && !application.bundleIdentifier.contains("securityagent"_L1, Qt::CaseInsensitive);
    });
    if (match != running.end() && applications().activate(match->pid)) // it needn't be installed
        return done(u"Activated"_s, match->name, match->bundleIdentifier, u"activate"_s);
    if (match != running.end() && !applications().installed(match->bundleIdentifier).isEmpty())
        return launch(match->bundleIdentifier, match->name);
    return MacActionResult::failed(action, u"Don't know how to open \"%1\"."_s.arg(request), choices());
}
