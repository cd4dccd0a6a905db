#include "Browser/Page/BrowserAXContext.h"

#include "Desktop/AccessibilityGate.h"
#include "Desktop/Page/PageHarvestPolicy.h"
#include "Desktop/Page/PageText.h"
#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"

#include <QDeadlineTimer>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using namespace PageHarvestPolicy;
using BrowserAXContext::Snapshot;

namespace {

constexpr int mostNodes = 319;
constexpr int deepest = 13;
constexpr int mostChildren = 24;
constexpr int mostSiblings = 64; // Firefox has two dozen closed menus before its page
constexpr int deepestNesting = 60; // a faulty program may be its own child
constexpr qsizetype longestBody = 12'000;
constexpr auto readingTime = 6s;
constexpr auto toolbarTime = 300ms;
constexpr auto retryDelay = 280ms;

/// One walk through a window. Nameless boxes count neither as nodes nor as depth: browsers nest them so deep that
/// the limits would be used up before the page begins.
struct Harvest
{
    struct Place
    {
        int depth = 0;
        int nesting = 0;
        bool isInSheet = false;
        bool isTold = false; ///< by an element around it, which has the same words
    };

    const Accessibility &accessibility;
    bool isCut = false;
    QDeadlineTimer end{readingTime};
    int nodes = 0;
    std::optional<QString> url = {};
    QStringList lines = {};
    QList<Control> controls = {};
    QList<std::pair<AccessibleElement, QString>> areas = {};
    bool hasPage = false;
    QList<std::tuple<AccessibleElement, AccessibleDetails, Place>> toolbars = {};

    bool isOver() const { return nodes >= mostNodes || end.hasExpired(); }
    void run(const AccessibleElement &window, const AccessibleDetails &details);
    void visit(const AccessibleElement &element, const AccessibleDetails &details, Place place);
    void take(const AccessibleDetails &details);
    void tell(const AccessibleElement &element, const AccessibleDetails &details);
    void addPage(const AccessibleElement &page, const AccessibleDetails &details);
    void addSheet(const AccessibleElement &sheet);
    void addCells(const QString &heading, const QList<AccessibleCell> &cells);
    void addLine(QString text);
};

/// Toolbars come last: the page has the first claim on time and room.
void Harvest::run(const AccessibleElement &window, const AccessibleDetails &details)
{
    visit(window, details, {});
    if (hasPage)
        end = QDeadlineTimer(toolbarTime);
    while (!toolbars.isEmpty()) {
        const auto [element, theirs, place] = toolbars.takeFirst();
        visit(element, theirs, place);
    }
}

void Harvest::visit(const AccessibleElement &element, const AccessibleDetails &details, Place place)
{
    if (isOver() || place.depth > deepest || place.nesting > deepestNesting)
        return;
    if (!details.isLayoutOnly) {
        take(details);
        ++place.depth;
    }
    if (details.isSecure) // a part within it may show the text that it masks
        return;
    if (details.role == "AXWebArea"_L1)
        return addPage(element, details);
    if (place.isInSheet && details.role == "AXTable"_L1)
        return addSheet(element);
    const qsizetype before = lines.size();
    if (!place.isTold)
        tell(element, details);
    place.isTold |= lines.size() > before;
    place.isInSheet = details.roleDescription == "spreadsheet"_L1;
    ++place.nesting;

    const auto children = accessibility.someChildren(element, 0, std::clamp(details.childCount, 0, mostSiblings));
    const QList<AccessibleDetails> theirs = accessibility.details(children);
    int taken = 0;
    for (qsizetype index = 0; index < children.size() && taken < mostChildren; ++index) {
        if (!theirs[index].isShowing) // a closed menu, or a tab in the background
            continue;
        ++taken;
        if (theirs[index].role == "AXToolbar"_L1)
            toolbars.emplace_back(children[index], theirs[index], place);
        else
            visit(children[index], theirs[index], place);
    }
}

void Harvest::take(const AccessibleDetails &details)
{
    ++nodes;
    const QString address = details.url.value_or(QString()).trimmed();
    if (!url && Text::startsWithAny(address.toLower(), {u"http://", u"https://", u"file://"}))
        url = Text::first(address, longestName);
    if (const auto control = controlOf(details))
        controls << *control;
}

void Harvest::tell(const AccessibleElement &element, const AccessibleDetails &details)
{
    const auto whole = [&] { return accessibility.text(element).value_or(AccessibleText()).value; };
    if (!hasPage && Text::containsAny(details.role.toLower(), {u"text", u"heading", u"link"})) {
        const bool isArea = details.role == "AXTextArea"_L1; // its value is only the beginning
        QStringList said{isArea ? QString() : details.value, details.title, details.description};
        said.removeDuplicates();
        for (const QString &text : std::as_const(said))
            addLine(text);
    }
    if (details.role == "AXTextArea"_L1) { // with its lines
        const QString text = whole().trimmed();
        areas.emplace_back(element, text);
        if (!text.isEmpty())
            lines << (details.isTerminal ? Text::last(text, longestBody / 2) : Text::clipped(text, longestBody / 2));
    } else if (details.roleDescription == "paragraph"_L1) {
        addLine(whole());
    }
}

void Harvest::addPage(const AccessibleElement &page, const AccessibleDetails &details)
{
    // The words of the browser's own controls would pass for the text of a page that has not loaded yet.
    if (!std::exchange(hasPage, true))
        lines.clear();
    // A mail lies in a frame of the page that shows its sender and subject.
    const bool isMail = Text::startsWithAny(details.url.value_or(QString()), {u"mailbox:", u"imap:"});
    const QList<AccessibleElement> around = isMail ? accessibility.boxesAround(page) : QList<AccessibleElement>();
    PageText text(accessibility, longestBody);
    text.read(around.value(1, page));
    lines << text.lines();
    isCut |= text.isCut();
    controls << text.controls();
    areas << text.areas();
}

void Harvest::addSheet(const AccessibleElement &sheet)
{
    const QList<AccessibleCell> shown = accessibility.cellsOnScreen(sheet);
    addCells(u"The cells in view:"_s, shown);
    // A long sheet isn't told to its end: a sum over these would pass for that of all.
    addCells(u"Cells out of view, there may be more:"_s, accessibility.cellsAround(sheet, shown));
}

void Harvest::addCells(const QString &heading, const QList<AccessibleCell> &cells)
{
    if (!cells.isEmpty())
        addLine(heading);
    QStringList row;
    int number = 0;
    for (const AccessibleCell &cell : cells) {
        if (cell.row != std::exchange(number, cell.row))
            addLine(std::exchange(row, {}).join(u" · "_s));
        row << cell.address + ": "_L1 + cell.text;
    }
    addLine(row.join(u" · "_s));
}

void Harvest::addLine(QString text)
{
    text = text.remove(QChar::ObjectReplacementCharacter).simplified();
    if (!text.isEmpty())
        lines << Text::first(text, longestBody / 2); // a text file is one line, and a whole one would not fit
}

qsizetype bestWindow(const QList<AccessibleDetails> &windows, const QRectF &target, const QString &title)
{
    if (const auto covering = windowCovering(windows, target, title))
        return *covering;
    const auto rank = [&title](const AccessibleDetails &window) {
        const QRectF frame = window.frame.value_or(QRectF());
        return std::tuple(!title.isEmpty() && window.title.startsWith(title), window.isActive,
                          frame.width() * frame.height());
    };
    return std::ranges::max_element(windows, {}, rank) - windows.begin();
}

std::optional<QString> unlessEmpty(const QString &text)
{
    return text.isEmpty() ? std::nullopt : std::optional(text);
}

qsizetype lengthOf(const std::optional<QString> &text)
{
    return Text::count(text.value_or(QString()));
}

} // namespace

Snapshot BrowserAXContext::read(int pid, const QRectF &bounds, const QString &fallbackTitle)
{
    const Accessibility &accessibility = *Platform::current().accessibility;
    if (pid <= 0 || !AccessibilityGate::isTrusted())
        return {.title = unlessEmpty(fallbackTitle)};
    accessibility.switchOn();
    const auto application = accessibility.application(pid);
    const auto windows = application ? accessibility.children(*application) : QList<AccessibleElement>();
    if (windows.isEmpty())
        return {.title = unlessEmpty(fallbackTitle)};

    const QList<AccessibleDetails> details = accessibility.details(windows);
    const qsizetype best = bestWindow(details, bounds, fallbackTitle);
    Harvest harvest{accessibility};
    harvest.run(windows[best], details[best]);

    QString title = unlessEmpty(Text::first(details[best].title.simplified(), longestName)).value_or(fallbackTitle);
    const auto substitute = std::ranges::find_if(harvest.lines, [](const QString &line) {
        return Text::isLongerThan(line, 40) && !Text::isLongerThan(line, 279);
    });
    if (!isUsefulBrowserTitle(title) && substitute != harvest.lines.end())
        title = *substitute;
    QString text = joined(harvest.lines, longestBody);
    if (harvest.isCut)
        text += "\n(The page goes on.)"_L1;
    return {unlessEmpty(title), harvest.url, unlessEmpty(text), dedupeControls(harvest.controls), harvest.areas};
}

QCoro::Task<Snapshot> BrowserAXContext::readWithRetry(int pid, QRectF bounds, QString fallbackTitle,
                                                      qsizetype minBodyChars, std::stop_token stop)
{
    const auto readOnce = [=] { return read(pid, bounds, fallbackTitle); };
    const Snapshot first = co_await Background::ResultOf(readOnce);
    const qsizetype length = lengthOf(first.visibleText);
    const bool hasTitle = isUsefulBrowserTitle(first.title.value_or(fallbackTitle));
    if (stop.stop_requested() || length >= minBodyChars || (hasTitle && length >= 24))
        co_return first;

    co_await Platform::current().clock->sleep(retryDelay, stop);
    if (stop.stop_requested())
        co_return first;
    const Snapshot second = co_await Background::ResultOf(readOnce);
    const bool isBetter = lengthOf(second.visibleText) > length || lengthOf(second.title) > lengthOf(first.title)
        || (second.url && !first.url);
    co_return isBetter ? second : first;
}
