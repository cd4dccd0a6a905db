/*
 * Finds out which applications run, have windows, are in front or are installed, and starts or
 * activates them. It joins two sources: the table of known applications, matched by the name of
 * the executable, and the desktop entries, matched by window class or name. Scanning processes
 * needs only the table, while windows go through `ownerOf`, which uses both and lets the table
 * decide the identifier. Launching goes through `startCommand`, where the table also comes first.
 * The const methods `running` and `frontmost` keep caches, which `m_guard` protects.
 */
#include "Platform/Linux/Desktop/DesktopApplications.h"

#include "Platform/Children/ChildProcess.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/Linux/Desktop/DesktopEntry.h"
#include "Platform/Platform.h"
#include "Platform/Storage/JsonFile.h"
#include "Platform/Text.h"

#include <QFileInfo>
#include <QGuiApplication>

#include <unistd.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

// How long a process is looked at anew in each scan before it counts as a stranger for good.
constexpr auto settlingTime = 10s;

DesktopApplications::DesktopApplications(const Platform &platform, const QString &tableFile)
    : m_platform(platform),
      m_known(JsonFile::load<QList<KnownApplication>>(tableFile).value_or(QList<KnownApplication>()))
{
    // A table that cannot be loaded counts as empty, so this row is there in any case. `activate`
    // relies on it to recognize another instance of this program.
    m_known << KnownApplication{.bundleIdentifier = platform.bundle.identifier,
                                .name = u"Brillhaven"_s,
                                .executables = {u"Brillhaven"_s},
                                .bundlePath = platform.bundle.path};
    connect(qGuiApp, &QGuiApplication::applicationStateChanged, this, [this](Qt::ApplicationState state) {
        if (state == Qt::ApplicationActive)
            Q_EMIT becameActive();
    });
}

// Looks up each process in the table, except settled strangers. One first seen at 100 s without a
// match is looked at again at 105 s, is marked as settled at 110 s, and is skipped from then on.
QList<RunningApplication> DesktopApplications::running() const
{
    const QList<int> pids = m_platform.processes->all();
    const Clock::Duration now = m_platform.clock->elapsed();
    QList<RunningApplication> applications;
    QHash<int, Stranger> strangers;
    strangers.reserve(pids.size());

    // Held until the new strangers are stored, so that two scans at once cannot overwrite each
    // other's findings.
    const std::scoped_lock lock(m_guard);
    for (const int pid : pids) {
        const Stranger before = m_strangers.value(pid, {now, false});
        if (const auto application = before.isSettled ? std::nullopt : applicationOf(pid))
            applications << *application;
        else
            strangers.insert(pid, {before.since, now - before.since >= settlingTime});
    }
    // Replacing the whole table forgets processes that have ended, so a number that is free during
    // one scan starts afresh when it is used again.
    m_strangers = strangers;
    return applications;
}

// The table is asked first, so that the status is read only for the few processes whose executable
// is known.
std::optional<RunningApplication> DesktopApplications::applicationOf(int pid) const
{
    const Processes &processes = *m_platform.processes;
    const QString executable = processes.executable(pid);
    const KnownApplication *known = knownBy(executable);
    if (!known)
        return {};

    const auto status = processes.status(pid);
    // Programs of other users on this machine are not counted.
    if (!status || status->user != getuid())
        return {};
    // If process 500 has started 510 from the same executable, only 500 is the application.
    if (processes.executable(status->parent) == executable) // a helper, as browsers have many
        return {};
    return RunningApplication{pid, known->bundleIdentifier, known->name, known->bundlePath, executable};
}

// The pointer leads into `m_known`, which is not changed after the constructor.
const KnownApplication *DesktopApplications::knownBy(const QString &executable) const
{
    // Without a slash `lastIndexOf` gives -1, and the whole string is the name.
    const QStringView name = QStringView(executable).mid(executable.lastIndexOf(u'/') + 1);
    const auto known =
        std::ranges::find_if(m_known, [name](const KnownApplication &row) { return row.executables.contains(name); });
    return known == m_known.end() ? nullptr : &*known;
}

// Fills in the owner in layers, each overriding the one before: the window class, the desktop
// entry, then the table. The table's identifier has to win, so that the same application is called
// the same here and in `running`. The path still comes from the entry.
RunningApplication DesktopApplications::ownerOf(const DesktopWindow &window, const QList<DesktopEntry> &entries) const
{
    RunningApplication owner{.pid = window.ownerPid,
                             .bundleIdentifier = window.ownerName, // an unpacked archive has no desktop entry
                             .name = window.ownerName,
                             .executable = m_platform.processes->executable(window.ownerPid)};
    const auto entry =
        std::ranges::find_if(entries, [&](const DesktopEntry &entry) { return entry.makes(window.ownerName); });
    if (entry != entries.end()) {
        owner.bundleIdentifier = entry->id;
        owner.name = entry->names.value(0, owner.name);
        owner.bundlePath = entry->path;
    }
    if (const KnownApplication *known = knownBy(owner.executable)) {
        owner.bundleIdentifier = known->bundleIdentifier;
        owner.name = known->name;
    }
    return owner;
}

QList<RunningApplication> DesktopApplications::withWindows() const
{
    // Read once for all windows, since this goes through every entry's file.
    const QList<DesktopEntry> entries = DesktopEntry::all();
    QList<RunningApplication> owners;
    for (const DesktopWindow &window : m_platform.windows->all()) {
        // A process with several windows is listed once, for the first of them.
        if (window.layer == 0 && std::ranges::find(owners, window.ownerPid, &RunningApplication::pid) == owners.end())
            owners << ownerOf(window, entries);
    }
    return owners;
}

std::optional<RunningApplication> DesktopApplications::frontmost() const
{
    const QList<DesktopWindow> windows = m_platform.windows->all();
    const auto active = std::ranges::find(windows, m_platform.windows->active(), &DesktopWindow::id);
    if (active == windows.end())
        return {};
    const QString executable = m_platform.processes->executable(active->ownerPid);
    // For a known application the table gives identifier and name, so the desktop entries need not
    // be read.
    if (knownBy(executable))
        return ownerOf(*active, {});

    const std::pair key(active->ownerName, active->ownerPid);
    std::unique_lock lock(m_guard);
    // The executable is compared too, because the process number may have passed to another
    // program since.
    if (const auto before = m_owners.constFind(key); before != m_owners.cend() && before->executable == executable)
        return *before;
    // Reading the entries is slow and must not hold up other threads. Two of them may do the same
    // work at once; the later result then replaces the earlier.
    lock.unlock();
    const RunningApplication owner = ownerOf(*active, DesktopEntry::all());
    lock.lock();
    // Clearing out ended processes whenever an owner is added keeps the cache from growing without
    // end.
    m_owners.removeIf([&](const auto &each) { return !m_platform.processes->isAlive(each->pid); });
    m_owners[key] = owner;
    return owner;
}

/// Empty if the desktop knows none.
static QString webBrowser()
{
    const auto handler =
        ChildProcess::runBlocking({.program = ChildProcess::find(u"xdg-mime"_s),
                                   .arguments = {u"query"_s, u"default"_s, u"x-scheme-handler/https"_s}});
    // The answer is a file name such as "org.mozilla.firefox.desktop". `completeBaseName` cuts
    // only the last suffix, whereas `baseName` would leave just "org".
    const auto entry = handler
        ? DesktopEntry::of(QFileInfo(QString::fromUtf8(handler->output).trimmed()).completeBaseName())
        : std::nullopt;
    return entry && !entry->startCommand().isEmpty() ? entry->id : QString();
}

// Looks among the desktop entries first and in the table second, and accepts only what can be
// started. Without a usable default browser, "browser" is looked up like any other name.
QString DesktopApplications::identifierNamed(const QString &name) const
{
    if (Text::isAmong(name.toLower(), {u"browser", u"web browser"})) { // the user's own, which may be open
        if (const QString browser = webBrowser(); !browser.isEmpty())
            return browser;
    }
    for (const DesktopEntry &entry : DesktopEntry::all()) {
        const bool isMeant = entry.names.contains(name, Qt::CaseInsensitive) || entry.makes(name);
        if (isMeant && entry.isInMenu && !entry.startCommand().isEmpty())
            return entry.id;
    }
    for (const KnownApplication &known : m_known) {
        if (known.name.compare(name, Qt::CaseInsensitive) == 0 && !known.startCommand().isEmpty())
            return known.bundleIdentifier;
    }
    return {};
}

QStringList DesktopApplications::installedNames() const
{
    QStringList names;
    for (const DesktopEntry &entry : DesktopEntry::all()) {
        // The first name is the untranslated one if the entry has it; `value` gives an empty
        // string for an entry without names.
        if (entry.isInMenu)
            names << entry.names.value(0);
    }
    for (const KnownApplication &known : m_known) {
        if (!known.startCommand().isEmpty())
            names << known.name;
    }
    return names;
}

// A known application is named after the first of its desktop entries that can be started, or else
// by the table, even if it is not installed. Any other identifier is taken for that of a desktop
// entry, and gives an empty name if there is none.
QString DesktopApplications::nameOf(const QString &bundleIdentifier) const
{
    const auto known = std::ranges::find(m_known, bundleIdentifier, &KnownApplication::bundleIdentifier);
    const QStringList entries = known == m_known.end() ? QStringList(bundleIdentifier) : known->desktopEntries;
    for (const QString &id : entries) {
        if (const auto entry = DesktopEntry::of(id); entry && !entry->startCommand().isEmpty())
            return entry->names.value(0);
    }
    return known == m_known.end() ? QString() : known->name;
}

// The path of the desktop entry if there is one by this identifier, otherwise that of the program;
// empty if nothing can be started.
QString DesktopApplications::installed(const QString &bundleIdentifier) const
{
    const QString program = startCommand(bundleIdentifier).value(0);
    const auto entry = DesktopEntry::of(bundleIdentifier);
    return entry && !program.isEmpty() ? entry->path : program;
}

bool DesktopApplications::launch(const QString &bundleIdentifier)
{
    const QStringList command = startCommand(bundleIdentifier);
    // The command is empty for an application that is not installed; `value` and `mid` allow for
    // that.
    return ChildProcess::startDetached(command.value(0), command.mid(1));
}

bool DesktopApplications::launchWith(const QString &bundleIdentifier, const QString &path)
{
    const QStringList command = startCommand(bundleIdentifier);
    // The path goes last, since `DesktopEntry::of` has removed the placeholders that would mark
    // its place.
    return ChildProcess::startDetached(command.value(0), command.mid(1) << path);
}

QStringList DesktopApplications::startCommand(const QString &bundleIdentifier) const
{
    const auto known = std::ranges::find(m_known, bundleIdentifier, &KnownApplication::bundleIdentifier);
    // A row in the table is final: if its program is missing, no desktop entry of the same
    // identifier is tried.
    if (known != m_known.end())
        return known->startCommand();
    return DesktopEntry::of(bundleIdentifier).value_or(DesktopEntry()).startCommand();
}

bool DesktopApplications::activate(int pid)
{
    if (pid <= 0)
        return false;
    // Another instance of this program is asked through its socket and needs no window for that.
    if (const auto application = applicationOf(pid);
        application && application->bundleIdentifier == m_platform.bundle.identifier)
        return ReopenSocket::request(pid);

    const QList<DesktopWindow> windows = m_platform.windows->all();
    const auto front = std::ranges::find(windows, pid, &DesktopWindow::ownerPid);
    if (front == windows.end())
        return false;
    m_platform.windows->activate(front->id);
    // This tells that a window was found, not that it has come to the front.
    return true;
}

bool DesktopApplications::isActive() const
{
    // Qt may not have heard that the keys have left.
    const QWindow *window = QGuiApplication::focusWindow();
    // Qt is believed when it knows of no focused window, but not when it names one.
    return window && m_platform.windows->hasKeys(*window);
}
