#include "Desktop/Accessibility/DesktopAXService.h"

#include "Desktop/Accessibility/DesktopAXPolicy.h"
#include "Desktop/Accessibility/DesktopAXWalk.h"
#include "Desktop/AccessibilityGate.h"
#include "Desktop/Control/DesktopSafetyPolicy.h"
#include "Platform/Background.h"
#include "Platform/Facilities/Applications.h"
#include "Platform/Facilities/Windows.h"
#include "Platform/Platform.h"
#include "Platform/StableSort.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Settings/ToolSettings.h"

#include <tuple>

using namespace Qt::StringLiterals;
using namespace DesktopAXService;

namespace {

constexpr qsizetype mostWindowEntries = 8;
constexpr int mostHits = 300;
constexpr int offScreenPenalty = 40;

QList<QRectF> screenFrames()
{
    const Screens &screens = *Platform::current().screens;
    QList<QRectF> frames;
    for (const Screen &screen : screens.all()) {
        const QRectF frame = screens.toQt(screen.frame);
        frames << QRectF(frame.topLeft(), frame.size() * screen.scale); // Qt scales sizes, not places
    }
    return frames;
}

/// A brain that could press this program's controls could approve its own calls and switch its guardrails off.
bool isThisProgram(const RunningApplication &application)
{
    return application.pid == QCoreApplication::applicationPid();
}

template<typename IsMeant>
std::optional<RunningApplication> findApplication(IsMeant isMeant)
{
    const Applications &applications = *Platform::current().applications;
    for (const auto list : {&Applications::withWindows, &Applications::running}) {
        for (const RunningApplication &application : (applications.*list)()) {
            if (isMeant(application))
                return application;
        }
    }
    return {};
}

/// The application itself, unless a dialog of another one must be answered first.
std::optional<RunningApplication> whoeverBlocks(const RunningApplication &application,
                                                const QList<DesktopWindow> &frontFirst)
{
    const int pid = DesktopAXPolicy::processInReach(frontFirst, application.pid);
    return pid == application.pid ? application
                                  : findApplication([pid](const RunningApplication &each) { return each.pid == pid; });
}

/// LibreOffice shows several programs from one process, and the process has the name of the one in front: Calc may be
/// there behind Writer.
std::optional<RunningApplication> behindAnotherOfItsProcess(const QString &name)
{
    const QList<DesktopWindow> windows = Platform::current().windows->all();
    for (const DesktopWindow &window : windows) {
        const auto front = std::ranges::find(windows, window.ownerPid, &DesktopWindow::ownerPid);
        if (window.layer == 0 && !window.isDialog && front->ownerName != window.ownerName
            && DesktopAXPolicy::isNamedInTitle(window.title, name)) {
            return findApplication([&window](const RunningApplication &each) {
                return each.pid == window.ownerPid && !isThisProgram(each);
            });
        }
    }
    return {};
}

std::optional<RunningApplication> applicationNamed(const QString &name)
{
    const auto application = findApplication([&name](const RunningApplication &each) {
        // Menus call Mousepad "Text Editor", but people don't.
        const QStringList names{each.name, each.bundleIdentifier, Paths::lastComponent(each.executable)};
        return !isThisProgram(each) && !names.filter(name, Qt::CaseInsensitive).isEmpty();
    });
    return application ? application : behindAnotherOfItsProcess(name);
}

/// The window that is meant where `name` fits no application.
std::optional<DesktopWindow> windowNamed(const QString &name)
{
    const auto window = name.trimmed().isEmpty()
        ? std::nullopt
        : DesktopAXPolicy::windowTitled(Platform::current().windows->onScreen(), name);
    const bool isMeant = window && window->ownerPid != QCoreApplication::applicationPid() && !applicationNamed(name);
    return isMeant ? window : std::nullopt;
}

/// The user may have turned to a password manager since the caller looked.
std::optional<RunningApplication> readableApp(const QString &name)
{
    const auto application = resolveApp(name);
    const bool allowSensitive = BrillhavenSettings::desktopAllowSensitiveApps();
    return DesktopSafetyPolicy::blockIfSensitive(application, allowSensitive) ? std::nullopt : application;
}

Node nodeOf(const DesktopAXWalk::Stop &stop)
{
    const AccessibleDetails &details = stop.details;
    QString label = details.title.isEmpty() ? details.description : details.title;
    if (label.isEmpty())
        label = Text::clipped(details.value, 80); // the dots tell that the field has more
    return {details.role,        details.title, Text::first(details.value, 200),
            details.description, label,         details.isEnabled,
            details.frame,       stop.path,     stop.depth};
}

bool isOffScreen(const AccessibleDetails &details, const QList<QRectF> &screens)
{
    return !details.isShowing || (details.frame && !DesktopAXPolicy::frameOnScreen(*details.frame, screens));
}

void addWindowEntries(QList<Node> &nodes, const QList<DesktopAXWalk::Stop> &windows)
{
    for (qsizetype index = 0; index < std::min(windows.size(), mostWindowEntries); ++index) {
        const AccessibleDetails &window = windows[index].details;
        const auto isListed = [&](const Node &node) {
            return DesktopAXPolicy::isWindow(node.role) && node.title == window.title;
        };
        if (!window.title.isEmpty() && std::ranges::none_of(nodes, isListed))
            nodes.prepend({.role = u"AXWindow"_s,
                           .title = window.title,
                           .label = window.title,
                           .frame = window.frame,
                           .path = "win."_L1 + QString::number(index)});
    }
}

Snapshot takeSnapshot(const SnapshotRequest &request, const QList<QRectF> &screens)
{
    const auto application = readableApp(request.appName);
    if (!application)
        return {};
    Snapshot snapshot{{}, application->pid, application->name, application->bundleIdentifier};
    if (request.maxNodes <= 0)
        return snapshot;

    const DesktopAXWalk walk = walkThrough(application->pid, request.appName);
    snapshot.isWhole = walk.run(request.windowsOnly, request.maxDepth, [&](const DesktopAXWalk::Stop &stop) {
        Node node = nodeOf(stop);
        const bool isInteractive = DesktopAXPolicy::isInteractive(node.role);
        const bool isMute = !isInteractive && !DesktopAXPolicy::isContainer(node.role) && node.label.isEmpty();
        if (node.label.isEmpty())
            node.label = stop.details.roleDescription;
        const bool isNameless = node.label.isEmpty() && node.depth >= 2 && !isInteractive;
        node.url = stop.details.url;
        node.isTicked = stop.details.isTicked;
        if ((request.interactiveOnly && isMute) || isNameless || isOffScreen(stop.details, screens))
            return true;
        snapshot.nodes << node;
        return snapshot.nodes.size() < request.maxNodes && !(request.isSought && request.isSought(node));
    });
    addWindowEntries(snapshot.nodes, walk.windows());
    snapshot.nodes = snapshot.nodes.mid(0, request.maxNodes);
    return snapshot;
}

Matches collectMatches(const Search &search, const QList<QRectF> &screens)
{
    const auto application = search.text.trimmed().isEmpty() ? std::nullopt : readableApp(search.appName);
    if (!application)
        return {};

    QList<std::pair<int, Match>> hits;
    int visited = 0, wholeLabels = 0;
    QHash<QString, AccessibleElement> windows; // by their path
    const Accessibility &controls = *Platform::current().accessibility;
    const DesktopAXWalk walk = walkThrough(application->pid, search.appName);
    const auto judge = [&](const DesktopAXWalk::Stop &stop) {
        Node node = nodeOf(stop);
        const auto score = DesktopAXPolicy::scoreNode(node, search.text, search.role, search.exact);
        if (!score)
            return;
        node.score = *score;
        hits.emplace_back(*score - (isOffScreen(stop.details, screens) ? offScreenPenalty : 0),
                          Match{node, stop.element, application->pid, stop.details.isShowing,
                                windows.value(stop.path.section(u'.', 0, search.windowsOnly ? 1 : 2)), stop.isInPage});
        wholeLabels += *score >= DesktopAXPolicy::leastOfWholeLabel;
    };
    const auto address = DesktopAXPolicy::cellAddress(search.text);
    bool hasCell = false;
    const bool isWhole = walk.run(
        search.windowsOnly, search.maxDepth,
        [&](const DesktopAXWalk::Stop &stop) {
            if (search.maxVisitedNodes && visited++ >= *search.maxVisitedNodes)
                return false;
            if (stop.depth <= 1)
                windows[stop.path] = stop.element;
            if (hasCell) { // a sheet may be called "Q3", too, and has its tab between the table and the next tool bar
                if (stop.details.role == "AXTab"_L1)
                    judge(stop);
                return stop.details.role != "AXToolbar"_L1;
            }
            if (const auto cell = address && stop.details.role == "AXTable"_L1
                    ? controls.cell(stop.element, address->first, address->second)
                    : std::nullopt) {
                const AccessibleDetails details = controls.details({*cell}).constFirst();
                if (details.title.compare(search.text.trimmed(), Qt::CaseInsensitive) == 0) {
                    hits.clear(); // the field that tells which cell is the current one has the same text
                    judge({*cell, details, stop.path, stop.depth + 1});
                    return hasCell = true;
                }
            }
            judge(stop);
            return wholeLabels < std::min(mostHits, search.maxResults);
        },
        DesktopAXWalk::ClosedMenus::Read);
    // A form's captions, a table's headings and the page of an open mail often have the name of a control.
    stableSort(hits, [](const auto &hit) {
        return std::tuple(-hit.first,
                          Text::isAmong(hit.second.node.role, {u"AXStaticText", u"AXRow", u"AXCell", u"AXGroup"}));
    });
    Matches matches;
    matches.isWhole = isWhole;
    for (const auto &hit : hits.mid(0, std::max(search.maxResults, 0)))
        matches << hit.second;
    return matches;
}

/// Each label once, trimmed. A field behind its caption stays, though they are called the same; the words that Chrome
/// shows within a link or heading don't.
QList<Node> distinctlyLabelled(const QList<Node> &nodes, int limit)
{
    QList<Node> taken;
    for (Node node : nodes) {
        node.label = node.label.trimmed();
        const auto isSame = [&node](const Node &other) {
            return other.label == node.label && (other.role == node.role || node.role == "AXStaticText"_L1);
        };
        if (taken.size() < limit && !node.label.isEmpty() && std::ranges::none_of(taken, isSame))
            taken << node;
    }
    return taken;
}

} // namespace

std::optional<RunningApplication> DesktopAXService::frontApp()
{
    const Platform &platform = Platform::current();
    const QList<DesktopWindow> frontFirst = platform.windows->onScreen();
    if (const auto front = platform.applications->frontmost(); front && !isThisProgram(*front))
        return whoeverBlocks(*front, frontFirst);
    for (const DesktopWindow &window : frontFirst) {
        if (window.layer != 0)
            continue;
        for (const RunningApplication &application : platform.applications->withWindows()) {
            if (application.pid == window.ownerPid && !isThisProgram(application))
                return whoeverBlocks(application, frontFirst);
        }
    }
    return {};
}

std::optional<RunningApplication> DesktopAXService::resolveApp(const QString &name)
{
    if (!AccessibilityGate::isTrusted())
        return {};
    if (name.trimmed().isEmpty())
        return frontApp();
    const QList<DesktopWindow> frontFirst = Platform::current().windows->onScreen();
    if (const auto application = applicationNamed(name))
        return whoeverBlocks(*application, frontFirst);
    const auto window = windowNamed(name);
    const auto owner = window
        ? findApplication([&window](const RunningApplication &each) { return each.pid == window->ownerPid; })
        : std::nullopt;
    return owner ? whoeverBlocks(*owner, DesktopAXPolicy::withoutSiblings(frontFirst, *window)) : std::nullopt;
}

DesktopAXWalk DesktopAXService::walkThrough(int pid, const QString &name)
{
    return {*Platform::current().accessibility, *Platform::current().windows, pid, name, windowNamed(name)};
}

AccessibleDetails DesktopAXService::frontWindow(int pid, const QString &name)
{
    const QList<DesktopAXWalk::Stop> windows = walkThrough(pid, name).windows();
    return windows.isEmpty() ? AccessibleDetails() : windows.constFirst().details;
}

QCoro::Task<Snapshot> DesktopAXService::snapshot(SnapshotRequest request)
{
    co_return co_await Background::ResultOf(
        [request, screens = screenFrames()] { return takeSnapshot(request, screens); });
}

QCoro::Task<Matches> DesktopAXService::find(Search search)
{
    co_return co_await Background::ResultOf(
        [search, screens = screenFrames()] { return collectMatches(search, screens); });
}

QCoro::Task<Labels> DesktopAXService::labels(QString appName, int limit)
{
    Snapshot found = co_await snapshot({.appName = appName, .maxNodes = 4 * std::clamp(limit, 0, INT_MAX / 4)});
    found.nodes.removeIf([](const Node &node) { // a nameless dialog still tells that one is open
        return (node.title + node.value + node.description).isEmpty() && !DesktopAXPolicy::isWindow(node.role);
    });
    Labels lines;
    lines.isWhole = found.isWhole;
    for (const Node &node : distinctlyLabelled(found.nodes, limit)) {
        const QLatin1StringView state = !node.isTicked ? ""_L1 : *node.isTicked ? " on"_L1 : " off"_L1;
        lines << node.role + state + ": "_L1 + node.label;
    }
    co_return lines;
}

QCoro::Task<QStringList> DesktopAXService::buttonLabels(QString appName, int limit)
{
    Snapshot found = co_await snapshot({.appName = appName, .maxNodes = 320});
    found.nodes.removeIf([](const Node &node) { return node.role != "AXButton"_L1; });
    QStringList lines;
    for (const Node &node : distinctlyLabelled(found.nodes, limit))
        lines << node.label;
    co_return lines;
}
