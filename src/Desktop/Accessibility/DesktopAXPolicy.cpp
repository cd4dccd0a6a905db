#include "Desktop/Accessibility/DesktopAXPolicy.h"

#include "Platform/Expression.h"
#include "Platform/Text.h"

#include <QLocale>

#include <ranges>

using namespace Qt::StringLiterals;

constexpr QStringView interactiveRoles[] = {u"AXButton",     u"AXCheckBox",  u"AXRadioButton", u"AXPopUpButton",
                                            u"AXMenuButton", u"AXTextField", u"AXTextArea",    u"AXSearchField",
                                            u"AXComboBox",   u"AXLink",      u"AXMenuItem",    u"AXMenuBarItem",
                                            u"AXTab",        u"AXSlider",    u"AXIncrementor", u"AXDisclosureTriangle",
                                            u"AXRow",        u"AXCell",      u"AXStaticText",  u"AXImage",
                                            u"AXToolbar",    u"AXList",      u"AXOutline",     u"AXTable",
                                            u"AXScrollArea", u"AXWindow",    u"AXSheet",       u"AXDialog",
                                            u"AXGroup",      u"AXSplitGroup"};
constexpr QStringView containerRoles[] = {
    u"AXWindow", u"AXGroup",      u"AXSplitGroup", u"AXScrollArea",     u"AXList",       u"AXOutline",
    u"AXTable",  u"AXToolbar",    u"AXTabGroup",   u"AXMenuBar",        u"AXMenu",       u"AXSheet",
    u"AXDialog", u"AXLayoutArea", u"AXBrowser",    u"AXGenericElement", u"AXApplication"};
constexpr QStringView strongControlRoles[] = {u"AXButton",   u"AXLink",        u"AXCheckBox",
                                              u"AXMenuItem", u"AXRadioButton", u"AXPopUpButton"};

bool DesktopAXPolicy::isInteractive(QStringView role)
{
    return Text::isAmong(role, interactiveRoles);
}

bool DesktopAXPolicy::isContainer(QStringView role)
{
    return Text::isAmong(role, containerRoles);
}

bool DesktopAXPolicy::isStrongControl(QStringView role)
{
    return Text::isAmong(role, strongControlRoles);
}

bool DesktopAXPolicy::opensMenu(const AccessibleDetails &control)
{
    // Qt calls the titles of a menu bar items.
    return control.role == "AXMenu"_L1 || (control.role == "AXMenuItem"_L1 && control.childCount > 0);
}

bool DesktopAXPolicy::opensDialog(const QString &title)
{
    return title.endsWith(u'…') || title.endsWith("..."_L1);
}

bool DesktopAXPolicy::isWindow(QStringView role)
{
    return Text::isAmong(role, {u"AXWindow", u"AXDialog", u"AXApplication"});
}

bool DesktopAXPolicy::isHiddenBy(const AccessibleDetails &box, const AccessibleDetails &part, bool isInPage)
{
    return !box.isShowing || (!isInPage && box.role == "AXList"_L1 && !box.frame && part.frame);
}

bool DesktopAXPolicy::frameOnScreen(const QRectF &frame, const QList<QRectF> &screens)
{
    if (frame.isEmpty() || frame.width() >= 4000 || frame.height() >= 3000)
        return false;
    return std::ranges::any_of(screens, [&](const QRectF &screen) {
        return screen.adjusted(-2000, -200, 2000, 200).contains(frame.center());
    });
}

/// What a brain may write differently though it means that very label: "Name" for "Name:", "Inbox (3)" for "Inbox (4)",
/// and "Resend" for "Resend in 25 s", which counts down. "Skip 30 s" stays as it is, and "Remove (Bob)" is no "Remove".
static QString withoutNews(QString label)
{
    static const Expression news(
        uR"((?<=.)(\s*([:*]|\([^()\p{L}]*\)|\bin \d+\s?(s|secs?|seconds?|sek|sekunden?)\b))+$)");
    return label.remove(news);
}

/// Also "Cut" for "Cut (Ctrl+X)".
static QString withoutMarks(const QString &label)
{
    static const Expression note(uR"((?<=.)\s*\([^()]*\)$)");
    return withoutNews(withoutNews(label).remove(note));
}

static int baseScore(const QString &text, const QString &query)
{
    const auto padded = [](const QString &words) { return QString(u' ' + words + u' '); };
    if (text == query)
        return 120;
    if (withoutMarks(text) == withoutNews(query) || withoutNews(text) == withoutNews(query))
        return DesktopAXPolicy::leastOfWholeLabel;
    if (text.startsWith(QString(query + u' ')))
        return 90;
    if (text.startsWith(query))
        return 75;
    if (padded(text).contains(padded(query)))
        return 70;
    return text.contains(query) ? 45 : 25;
}

/// Without the spaces that GTK puts where it shows a menu item's keys, and without the dots of "Save as…": people leave
/// the dots out, or write them where the program has none. A brain writes "Don't Save" for "Don’t Save".
static QString comparable(const QString &text)
{
    QString plain = text.trimmed().toLower().replace(u'’', u'\'');
    for (const QString &dots : {u"…"_s, u"..."_s}) {
        if (plain.size() > dots.size() && plain.endsWith(dots))
            plain.chop(dots.size());
    }
    return plain;
}

std::optional<int> DesktopAXPolicy::scoreNode(const DesktopAXService::Node &node, const QString &text,
                                              const QString &roleFilter, bool exact)
{
    if (!roleFilter.isEmpty() && !node.role.endsWith(roleFilter))
        return {};
    const QString query = comparable(text), title = comparable(node.title), label = comparable(node.label);
    if (exact)
        return title == query || label == query ? std::optional(120) : std::nullopt;
    if (!QStringList{title, label, comparable(node.description), comparable(node.value)}.join(u' ').contains(
            withoutMarks(query)))
        return {};

    int score = std::max(baseScore(title, query), baseScore(label, query));
    const QString &primary = label.isEmpty() ? title : label;
    if (score < leastOfWholeLabel && !query.contains(u' ') && primary.contains(u' ')) {
        if (!primary.startsWith(query))
            score -= 25;
        else if (primary.section(u' ', 0, 0) == query)
            score = std::min(score, 70);
        else
            score -= 15;
    }
    if (isStrongControl(node.role))
        return score + 15;
    return isInteractive(node.role) ? score + 5 : score;
}

QString DesktopAXPolicy::lastingTitle(QString title)
{
    static const Expression news(uR"(^\(\d+\)|\d+([.,]\d+)?\s?%|\d+(:\d\d)+|[*•\p{So}]\s?)");
    return title.remove(news);
}

std::optional<DesktopWindow> DesktopAXPolicy::windowTitled(const QList<DesktopWindow> &frontFirst, const QString &title)
{
    const bool isCut = title.trimmed().endsWith(u'…');
    const auto titled = [&](const auto &spelling, const Expression &end) {
        const auto comparable = [&](const QString &text) { return spelling(text).simplified().toLower(); };
        const QString wanted = comparable(title).chopped(isCut);
        QList<DesktopWindow> found = frontFirst;
        found.removeIf([&](const DesktopWindow &window) {
            const QString own = comparable(window.title);
            return window.layer != 0 || wanted.isEmpty() || !own.startsWith(wanted)
                || !(isCut || end->match(own.sliced(wanted.size())).hasMatch());
        });
        return found;
    };
    static const Expression nothing(uR"(^$)"), placeOrProgram(uR"(^($| [-–—(]))");
    if (const QList<DesktopWindow> exact = titled(std::identity(), nothing); !exact.isEmpty())
        return exact.constFirst();
    // "Plan.ods" for "*Plan.ods - LibreOffice Calc", and "notes.txt" for "notes.txt (~/Documents) - gedit".
    const QList<DesktopWindow> alike = titled(lastingTitle, placeOrProgram);
    return alike.size() == 1 ? std::optional(alike.constFirst()) : std::nullopt; // as "Call 9:30" and "Call 14:00" are
}

QList<WindowId> DesktopAXPolicy::withOwners(const QList<DesktopWindow> &windows, WindowId id)
{
    QList<WindowId> line;
    while (id && !line.contains(id)) {
        line << id;
        const auto window = std::ranges::find(windows, id, &DesktopWindow::id);
        id = window == windows.end() ? 0 : window->transientFor;
    }
    return line;
}

QList<DesktopWindow> DesktopAXPolicy::withoutSiblings(const QList<DesktopWindow> &frontFirst,
                                                      const DesktopWindow &window)
{
    QList<DesktopWindow> left = frontFirst;
    left.removeIf([&](const DesktopWindow &other) {
        const bool asksForAll = other.isModal && !other.transientFor;
        return other.ownerPid == window.ownerPid && !asksForAll
            && !withOwners(frontFirst, other.id).contains(window.id);
    });
    return left;
}

std::optional<DesktopWindow> DesktopAXPolicy::windowOf(const QList<DesktopWindow> &frontFirst, int pid,
                                                       const QString &title)
{
    std::optional<DesktopWindow> front, alike;
    for (const DesktopWindow &window : frontFirst) {
        if (window.ownerPid != pid || window.layer != 0)
            continue;
        // Some toolkits put the program's name behind the title.
        if (!title.isEmpty() && (window.title == title || window.title.startsWith(title + u" — "_s)))
            return window;
        if (!alike && !title.isEmpty() && window.title.startsWith(title))
            alike = window;
        if (!front)
            front = window;
    }
    return alike ? alike : front;
}

std::optional<std::pair<int, int>> DesktopAXPolicy::cellAddress(const QString &label)
{
    static const Expression address(uR"(^\s*([A-Za-z]{1,3})([1-9]\d{0,6})\s*$)");
    const QRegularExpressionMatch match = address->match(label);
    if (!match.hasMatch())
        return {};
    int column = 0;
    for (const QChar letter : match.captured(1).toUpper())
        column = 26 * column + letter.unicode() - 'A' + 1;
    return std::pair(match.captured(2).toInt() - 1, column - 1);
}

QString DesktopAXPolicy::decimalPointOfSheets()
{
    for (const char *name : {"LC_ALL", "LC_CTYPE", "LANG"}) {
        if (const QString language = qEnvironmentVariable(name); !language.isEmpty())
            return QLocale(language).decimalPoint();
    }
    return u"."_s;
}

bool DesktopAXPolicy::isNamedInTitle(const QString &title, const QString &program)
{
    const QString last = QString(title).replace(u" — "_s, u" - "_s).replace(u" – "_s, u" - "_s).section(u" - "_s, -1);
    return !program.trimmed().isEmpty() && last.contains(program.trimmed(), Qt::CaseInsensitive);
}

int DesktopAXPolicy::processInReach(const QList<DesktopWindow> &frontFirst, int pid)
{
    QList<WindowId> itsOwn;
    for (const DesktopWindow &window : frontFirst) {
        if (window.ownerPid == pid)
            itsOwn << window.id;
    }
    int inReach = pid;
    for (const DesktopWindow &window : frontFirst | std::views::reverse) { // a dialog lies above what it is for
        if (window.isModal && (window.ownerPid == pid || itsOwn.contains(window.transientFor))) {
            itsOwn << window.id;
            inReach = window.ownerPid;
        }
    }
    const bool asksForOthers = std::ranges::any_of(frontFirst, [&](const DesktopWindow &window) {
        return window.isModal && window.ownerPid == inReach && !itsOwn.contains(window.id);
    });
    return asksForOthers ? 0 : inReach;
}
