#include "Desktop/Accessibility/DesktopAXWalk.h"

#include "Desktop/Accessibility/DesktopAXPolicy.h"
#include "Platform/StableSort.h"
#include "Platform/Text.h"

#include <QDeadlineTimer>

#include <algorithm>
#include <tuple>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto walkingTime = 3s;
constexpr auto silence = 400ms; // a program that gave nothing for so long hangs: a control that is gone says so at once
constexpr int batchSize = 32;
constexpr int mostListedAtOnce = 600;
constexpr int deepestNesting = 40; // a faulty program may be its own child

/// Some children of a box.
struct DesktopAXWalk::Stretch
{
    Stop box;
    Stop parent; ///< the nearest around the box that does more than arrange others
    int nesting;
    int first;
    int end;
    int index = 0; ///< of the first among the parent's children
};

struct DesktopAXWalk::Course
{
    int maxDepth;
    const Visit &visit;
    const ClosedMenus closedMenus;
    QDeadlineTimer end{walkingTime};
    std::vector<Stretch> menus = {}, longLists = {}; ///< postponed: those lists last, as a sheet takes all the time
    bool isCutShort = false;
};

constexpr qsizetype titlesEach = 2;

/// The front window's first, each in two forms: some toolkits put the program's name behind the title.
static QStringList titlesOf(const QList<DesktopWindow> &windows)
{
    QStringList titles;
    for (const DesktopWindow &window : windows)
        titles << window.title << window.title.section(u" — "_s, 0, -2);
    return titles;
}

static QList<DesktopWindow> modalAmong(QList<DesktopWindow> windows)
{
    windows.removeIf([](const DesktopWindow &window) { return !window.isModal; });
    return windows;
}

/// The windows that dialogs block while the user can work in the front one: a dialog that was opened for one document
/// blocks only that one. None if a dialog blocks the front window too.
static QList<DesktopWindow> blockedBehindFront(QList<DesktopWindow> frontFirst)
{
    QList<WindowId> blocked;
    for (const DesktopWindow &dialog : modalAmong(frontFirst)) {
        if (!dialog.transientFor)
            return {};
        blocked << DesktopAXPolicy::withOwners(frontFirst, dialog.id);
    }
    const auto isBlocked = [&blocked](WindowId id) { return blocked.contains(id); };
    if (frontFirst.isEmpty()
        || std::ranges::any_of(DesktopAXPolicy::withOwners(frontFirst, frontFirst.first().id), isBlocked))
        return {};
    frontFirst.removeIf([&](const DesktopWindow &window) { return !isBlocked(window.id); });
    return frontFirst;
}

/// LibreOffice shows several programs from one process: "Undo" in Calc is not for the letter in Writer.
static QStringList titlesOfOthers(const QList<DesktopWindow> &windows, const QString &program)
{
    QStringList kinds, titles;
    for (const DesktopWindow &window : windows) {
        if (DesktopAXPolicy::isNamedInTitle(window.title, program))
            kinds << window.ownerName;
    }
    for (const DesktopWindow &window : windows) {
        if (!kinds.isEmpty() && !kinds.contains(window.ownerName) && !window.isDialog && !window.isModal)
            titles << window.title;
    }
    return titles;
}

DesktopAXWalk::DesktopAXWalk(const Accessibility &accessibility, const Windows &windows, int pid,
                             const QString &program, const std::optional<DesktopWindow> &only)
    : m_accessibility(accessibility), m_hasOneWindow(only && only->ownerPid == pid)
{
    QList<DesktopWindow> frontFirst = windows.onScreen();
    if (m_hasOneWindow)
        frontFirst = DesktopAXPolicy::withoutSiblings(frontFirst, *only);
    frontFirst.removeIf([pid](const DesktopWindow &window) { return window.ownerPid != pid; });
    m_titles = titlesOf(frontFirst);
    for (const DesktopWindow &window : std::as_const(frontFirst))
        m_places << window.position;
    m_modalTitles = titlesOf(modalAmong(frontFirst));
    m_blockedTitles = titlesOf(blockedBehindFront(frontFirst));
    m_othersTitles = titlesOfOthers(frontFirst, program);
    accessibility.switchOn();
    const auto root = accessibility.application(pid);
    if (!root)
        return;
    if (const AccessibleDetails details = accessibility.details({*root}).constFirst(); !details.role.isEmpty())
        m_application = Stop{*root, details, {}};
    m_isSilent = !m_application;
}

/// The window that the user works in comes first: its "Save" is meant, not that of a window behind. Windows that a
/// modal dialog blocks are left out: they would still answer, but without the question that the dialog asks. Menus and
/// lists that have dropped down come among the windows; all else is a window, whatever its toolkit calls it.
QList<DesktopAXWalk::Stop> DesktopAXWalk::reachable(QList<Stop> windows) const
{
    const auto placeAmong = [](const QStringList &titles, const Stop &window) {
        return window.details.title.isEmpty() ? -1 : titles.indexOf(window.details.title);
    };
    const auto isModal = [&](const Stop &window) {
        return window.details.isModal || placeAmong(m_modalTitles, window) >= 0;
    };
    const auto isActive = [](const Stop &window) { return window.details.isActive; };
    const auto hasDroppedDown = [](const Stop &window) {
        return Text::isAmong(window.details.role, {u"AXMenu", u"AXList"});
    };
    if (m_hasOneWindow) {
        windows.removeIf([&](const Stop &window) { // a dialog may have another title for the desktop
            return !hasDroppedDown(window) && placeAmong(m_titles, window) < 0
                && (m_modalTitles.isEmpty() || !isModal(window));
        });
    }
    windows.removeIf([this](const Stop &window) { return m_othersTitles.contains(window.details.title); });
    // While the island has the keyboard, none of them is active, and only the desktop knows which dialog lies on top.
    const auto isBehind = [&](const Stop &window) { return placeAmong(m_modalTitles, window) >= titlesEach; };
    if (!m_blockedTitles.isEmpty()) {
        windows.removeIf([&](const Stop &window) {
            return isModal(window)
                || (!window.details.title.isEmpty() && m_blockedTitles.contains(window.details.title));
        });
    } else if (std::ranges::any_of(windows, isModal)) {
        const bool isOneActive =
            std::ranges::any_of(windows, [&](const Stop &window) { return isModal(window) && isActive(window); });
        windows.removeIf([&](const Stop &window) {
            return !hasDroppedDown(window)
                && !(isModal(window) && (isOneActive ? isActive(window) : !isBehind(window)));
        });
    }
    const auto distance = [&](const Stop &window, qsizetype place) {
        return place < 0 || !window.details.frame
            ? 0
            : (window.details.frame->topLeft() - m_places[place / titlesEach]).manhattanLength();
    };
    stableSort(windows, [&](const Stop &window) {
        const qsizetype place = placeAmong(m_titles, window);
        return std::tuple(!isActive(window), place < 0, place, distance(window, place));
    });
    return windows;
}

QList<DesktopAXWalk::Stop> DesktopAXWalk::windows() const
{
    return m_application ? reachable(read(m_accessibility.children(m_application->element).mid(0, batchSize)))
                         : QList<Stop>();
}

static bool isMenu(const DesktopAXWalk::Stop &stop)
{
    return stop.details.role == "AXMenu"_L1 || stop.details.role == "AXMenuItem"_L1;
}

/// GTK and browsers call the list that drops down from a box a menu. To open it like a menu would end Firefox's page.
static QString roleWithin(const QString &boxRole, const QString &role)
{
    if (boxRole == "AXComboBox"_L1 && role == "AXMenu"_L1)
        return u"AXList"_s;
    return boxRole == "AXList"_L1 && role == "AXMenuItem"_L1 ? u"AXRow"_s : role;
}

bool DesktopAXWalk::run(bool windowsOnly, int maxDepth, const Visit &visit, ClosedMenus closedMenus) const
{
    if (!m_application || maxDepth < 0)
        return !m_isSilent;
    Course course{maxDepth, visit, closedMenus};
    int index = 0;
    for (Stop root : windowsOnly ? windows() : QList{*m_application}) {
        root.path = "root."_L1 + QString::number(index++);
        if (!walk(root, course))
            return !course.isCutShort;
    }
    course.end = QDeadlineTimer(walkingTime);
    for (size_t menu = 0, list = 0; menu < course.menus.size() || list < course.longLists.size();) { // more may come
        const Stretch stretch = menu < course.menus.size() ? course.menus[menu++] : course.longLists[list++];
        int itsIndex = stretch.index;
        if (isMenu(stretch.box) && closedMenus == ClosedMenus::Skip && isClosed(stretch))
            continue;
        if (!walkStretch(stretch, itsIndex, course))
            return !course.isCutShort;
    }
    return !course.isCutShort;
}

bool DesktopAXWalk::walk(const Stop &stop, Course &course) const
{
    if (!course.visit(stop))
        return false;
    const bool isPageBehind = stop.details.role == "AXWebArea"_L1 && !stop.details.isShowing && !stop.isInPage;
    if (stop.depth >= course.maxDepth || isPageBehind)
        return true;
    if (isMenu(stop) && stop.details.childCount > 0) {
        course.menus.push_back({stop, stop, 0, 0, std::min(stop.details.childCount, mostListedAtOnce)});
        return true;
    }
    int index = 0;
    return walkChildren(stop, stop, index, 0, course);
}

/// Judges by several items, as a single one may be hidden in an open menu too.
bool DesktopAXWalk::isClosed(const Stretch &menu) const
{
    constexpr int enough = 4;
    return std::ranges::none_of(read(m_accessibility.someChildren(menu.box.element, menu.first, enough)),
                                [](const Stop &item) { return item.details.isShowing; });
}

bool DesktopAXWalk::walkChildren(const Stop &box, const Stop &parent, int &index, int nesting, Course &course) const
{
    const int count = nesting < deepestNesting ? box.details.childCount : 0;
    const int now = count > mostListedAtOnce ? batchSize : count; // else the cells of a sheet would take all the time
    if (!walkStretch({box, parent, nesting, 0, now}, index, course))
        return false;
    if (count > now) {
        course.longLists.push_back({box, parent, nesting, now, count, index});
        index += count - now;
    }
    return true;
}

bool DesktopAXWalk::walkStretch(const Stretch &stretch, int &index, Course &course) const
{
    const auto &[box, parent, nesting, start, end, firstIndex] = stretch;
    const bool isListed = end > 0 && end == box.details.childCount && start == 0 && !course.end.hasExpired();
    QList<AccessibleElement> listed;
    for (int first = start; first < end; first += batchSize) {
        if (course.end.hasExpired()) {
            course.isCutShort = true;
            return false;
        }
        const int size = std::min(batchSize, end - first);
        const QDeadlineTimer patience(silence);
        if (isListed && first == start)
            listed = m_accessibility.children(box.element);
        QList<Stop> batch =
            read(isListed ? listed.mid(first, size) : m_accessibility.someChildren(box.element, first, size));
        const bool isAnswered = !batch.isEmpty()
            && std::ranges::none_of(batch, [](const Stop &child) { return child.details.role.isEmpty(); });
        course.isCutShort = course.isCutShort || (!isAnswered && patience.hasExpired());
        if (batch.isEmpty())
            break;
        if (box.element == m_application->element)
            batch = reachable(batch);
        for (Stop &child : batch) {
            child.details.role = roleWithin(box.details.role, child.details.role);
            child.isInPage = box.isInPage || box.details.role == "AXWebArea"_L1;
            if (DesktopAXPolicy::isHiddenBy(box.details, child.details, child.isInPage)) {
                child.details.isShowing = false;
                child.details.frame.reset();
            }
            if (child.details.isLayoutOnly) {
                if (!walkChildren(child, parent, index, nesting + 1, course))
                    return false;
                continue;
            }
            child.path = parent.path + u'.' + QString::number(index++);
            child.depth = parent.depth + 1;
            if (!walk(child, course))
                return false;
        }
    }
    return true;
}

QList<DesktopAXWalk::Stop> DesktopAXWalk::read(const QList<AccessibleElement> &elements) const
{
    const QList<AccessibleDetails> details = m_accessibility.details(elements);
    QList<Stop> stops;
    for (qsizetype index = 0; index < elements.size(); ++index) {
        Stop &stop = stops.emplace_back(Stop{elements[index], details[index], {}});
        if (stop.details.isSecure) // a part within it may show the text that it masks
            stop.details.childCount = 0;
    }
    return stops;
}
