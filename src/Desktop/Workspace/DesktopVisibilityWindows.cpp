/*
 * Reports the open programs and their window titles as indented lines. openApplications merges the
 * list of running programs with the list of windows, and openWindowsReport cuts the result to the
 * given limits and says how much it left out. listOpenWindows is the same report as one text with
 * its own limits.
 */
#include "Desktop/Workspace/DesktopVisibility.h"

#include "Desktop/AccessibilityGate.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/Platform.h"
#include "Platform/StableSort.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

namespace {

struct OpenApplication
{
    int pid = 0;
    QString name;
    // Of windows on the screen only, so a program can be listed without any.
    QStringList titles = {};
    bool isActive = false;
};

} // namespace

/// Those that are known by name, and every other program that has a window.
static QList<OpenApplication> openApplications()
{
    const Platform &platform = Platform::current();
    QList<OpenApplication> applications;
    for (const RunningApplication &known : platform.applications->running())
        applications << OpenApplication{known.pid, known.name.isEmpty() ? known.bundleIdentifier : known.name};

    const WindowId active = platform.windows->active();
    for (const DesktopWindow &window : platform.windows->all()) {
        // Only ordinary windows count; on macOS, menus, the Dock and other overlays have other
        // layers.
        if (window.layer != 0)
            continue;
        auto owner = std::ranges::find_if(applications, [&window](const OpenApplication &application) {
            // A process number of 0 identifies no one, so such windows are matched by name as
            // well. Without that, all of them would fall to the first program with 0.
            return application.pid == window.ownerPid && (window.ownerPid != 0 || application.name == window.ownerName);
        });
        // insert() returns the place of the new entry; the old iterator may no longer be valid
        // after it.
        if (owner == applications.end())
            owner = applications.insert(owner, {window.ownerPid, window.ownerName});
        // One active window is enough, and later windows of the same program must not reset it.
        owner->isActive = owner->isActive || window.id == active;
        QString title = window.title.trimmed();
        if (title.isEmpty() && window.isDialog) // "Save changes?"
            title = u"(dialog without a title)"_s;
        if (window.isOnScreen && !title.isEmpty())
            owner->titles << title;
    }
    // The limit in openWindowsReport therefore cuts by name, not by which program is in front.
    stableSort(applications, [](const OpenApplication &application) { return application.name; });
    return applications;
}

static QStringList heading(bool hasTitles)
{
    // ON means that at least one title was found, even if its program falls behind the limit; it
    // is not read from the permission, which statusLine covers.
    return {u"Open apps & windows:"_s,
            u"  (%1; window titles %2)"_s.arg(AccessibilityGate::statusLine(), hasTitles ? u"ON"_s : u"OFF"_s)};
}

QStringList DesktopVisibility::openWindowsReport(int maxApps, int maxWindowsPerApp)
{
    const QList<OpenApplication> applications = openApplications();
    QStringList lines = heading(std::ranges::any_of(
        applications, [](const OpenApplication &application) { return !application.titles.isEmpty(); }));
    for (const auto &[pid, name, titles, isActive] : applications.mid(0, maxApps)) {
        lines << u"  • %1%2%3"_s.arg(name.isEmpty() ? u"App"_s : name, isActive ? u" [frontmost]"_s : QString(),
                                     titles.isEmpty() ? u"  (no window titles)"_s : QString());
        for (const QString &title : titles.mid(0, maxWindowsPerApp))
            lines << u"      – "_s + Text::clipped(title, 80);
        // Nine titles with a limit of 6 end in "+3 more windows". Windows that are off the screen
        // or have no title are not in this count.
        if (titles.size() > maxWindowsPerApp)
            lines << u"      … +%1 more windows"_s.arg(titles.size() - maxWindowsPerApp);
    }
    if (applications.size() > maxApps)
        lines << u"  … +%1 more apps"_s.arg(applications.size() - maxApps);
    return lines;
}

QString DesktopVisibility::listOpenWindows()
{
    return openWindowsReport(24, 8).join(u'\n');
}
