/*
 * Turns the accessibility tree of a window into a Snapshot of title, address, text and controls.
 * read() picks one window of the process and lets a Harvest walk down from it: visit() decides
 * where to go, take() counts nodes and gathers the address and controls, and tell(), addPage() and
 * addSheet() append to a shared list of lines. Lines gathered before the first web area are
 * dropped when it is met. Toolbars wait until the rest is done, and surplus sheet rows are cut at
 * the very end. readWithRetry() runs read() in the background, a second time if the first gave too
 * little.
 */
#include "Browser/Page/BrowserAXContext.h"

#include "Desktop/Accessibility/DesktopAXPolicy.h"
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
// Up to mostSiblings children are fetched, but only mostChildren of them are followed, so that
// hidden ones at the front don't crowd out the page.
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
    // Handed down by value: what visit() changes for its children doesn't reach the element's
    // siblings.
    struct Place
    {
        int depth = 0;
        int nesting = 0;
        bool isInSheet = false;
        bool isTold = false; ///< by an element around it, which has the same words
    };

    const Accessibility &accessibility;
    bool isCut = false;
    // Starts to run as soon as the Harvest is made.
    QDeadlineTimer end{readingTime};
    int nodes = 0;
    std::optional<QString> url = {};
    QStringList lines = {};
    QList<Control> controls = {};
    QList<std::pair<AccessibleElement, QString>> areas = {};
    bool hasPage = false;
    QList<std::tuple<AccessibleElement, AccessibleDetails, Place>> toolbars = {};
    QList<AccessibleElement> toldParagraphs = {};
    // An index into lines and a count, set by addSheet() and used by shortenSheet(). The heading
    // above the rows is not included.
    qsizetype firstRowAway = 0, rowsAway = 0; ///< the lines of a sheet's rows out of view

    bool isOver() const { return nodes >= mostNodes || end.hasExpired(); }
    void run(const AccessibleElement &window, const AccessibleDetails &details);
    void visit(const AccessibleElement &element, const AccessibleDetails &details, Place place);
    void take(const AccessibleDetails &details);
    void tell(const AccessibleElement &element, const AccessibleDetails &details);
    void addPage(const AccessibleElement &page, const AccessibleDetails &details);
    void addDocument(const AccessibleElement &paragraph, const QString &text);
    void addSheet(const AccessibleElement &sheet);
    void addCells(const QString &heading, const QList<AccessibleCell> &cells);
    void shortenSheet();
    void addLine(QString text);
};

bool isParagraph(const AccessibleDetails &details)
{
    return Text::isAmong(details.roleDescription, {u"paragraph", u"heading"});
}

/// Toolbars come last: the page has the first claim on time and room.
void Harvest::run(const AccessibleElement &window, const AccessibleDetails &details)
{
    visit(window, details, {});
    // With a page found, the toolbars get 300 ms of their own, even if the page used up the six
    // seconds. Without one they share what is left of those. The node limit is not reset in either
    // case.
    if (hasPage)
        end = QDeadlineTimer(toolbarTime);
    while (!toolbars.isEmpty()) {
        // Taken out as a copy first, because the visit may append further toolbars to this list.
        const auto [element, theirs, place] = toolbars.takeFirst();
        visit(element, theirs, place);
    }
    shortenSheet();
}

void Harvest::visit(const AccessibleElement &element, const AccessibleDetails &details, Place place)
{
    // An element at depth 13 is still read, its children at depth 14 are not. A layout box hands
    // on its own depth unchanged, so only the nesting limit ends a chain of such boxes.
    if (isOver() || place.depth > deepest || place.nesting > deepestNesting)
        return;
    if (!details.isLayoutOnly) {
        take(details);
        ++place.depth;
    }
    if (details.isSecure) // a part within it may show the text that it masks
        return;
    // From here on PageText reads the page, not this walk. take() comes earlier so that the web
    // area's own address can become the url.
    if (details.role == "AXWebArea"_L1)
        return addPage(element, details);
    if (place.isInSheet && details.role == "AXTable"_L1)
        return addSheet(element);
    const qsizetype before = lines.size();
    // Whether tell() found words shows in the number of lines. A link titled “Home” adds one, so
    // the text element inside it is not told again, though take() still collects the controls
    // there.
    if (!place.isTold)
        tell(element, details);
    place.isTold |= lines.size() > before;
    // Set anew at each level, so only a table directly within the spreadsheet element is read as a
    // sheet.
    place.isInSheet = details.roleDescription == "spreadsheet"_L1;
    ++place.nesting;

    // The reported count is brought into 0 to 64 before it is used.
    const auto children = accessibility.someChildren(element, 0, std::clamp(details.childCount, 0, mostSiblings));
    const QList<AccessibleDetails> theirs = accessibility.details(children);
    int taken = 0;
    for (qsizetype index = 0; index < children.size() && taken < mostChildren; ++index) {
        // A closed menu, or a tab in the background. An office calls a paragraph hidden that was read out of view before.
        if (!theirs[index].isShowing && !isParagraph(theirs[index]))
            continue;
        // Hidden children don't use up the 24: after 30 closed menus, the page as child 31 is
        // still reached. A toolbar does count, although it is only put off.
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
    // The first web or file address wins, so those of elements met later don't replace it. Other
    // schemes are passed over and the search goes on.
    if (!url && Text::startsWithAny(address.toLower(), {u"http://", u"https://", u"file://"}))
        url = Text::first(address, longestName);
    if (const auto control = controlOf(details))
        controls << *control;
}

void Harvest::tell(const AccessibleElement &element, const AccessibleDetails &details)
{
    // Loose words count only until a page is found. After that, toolbar labels stay out of the
    // text, and just text areas and paragraphs are added. Value, title and description often
    // agree, so duplicates are removed.
    if (!hasPage && !isParagraph(details)
        && Text::containsAny(details.role.toLower(), {u"text", u"heading", u"link"})) {
        const bool isArea = details.role == "AXTextArea"_L1; // its value is only the beginning
        QStringList said{isArea ? QString() : details.value, details.title, details.description};
        said.removeDuplicates();
        for (const QString &text : std::as_const(said))
            addLine(text);
    }
    if (details.role == "AXTextArea"_L1) { // with its lines
        const QString text = accessibility.text(element).value_or(AccessibleText()).value.trimmed();
        areas.emplace_back(element, text);
        // A terminal has its newest output at the end, so its last 6000 characters are kept. The
        // text goes to lines directly, as addLine() would join its line breaks into spaces. The
        // entry in areas keeps the whole text.
        if (!text.isEmpty())
            lines << (details.isTerminal ? Text::last(text, longestBody / 2) : Text::clipped(text, longestBody / 2));
    } else if (isParagraph(details) && !toldParagraphs.contains(element)) {
        // toldParagraphs holds what addDocument() has already taken from around an earlier
        // paragraph, so a neighbour that the walk meets later is not repeated.
        const QString text = accessibility.text(element).value_or(AccessibleText{details.title}).value;
        addDocument(element, text);
    }
}

/// An office lists only the paragraphs in view, of which this is the first.
void Harvest::addDocument(const AccessibleElement &paragraph, const QString &text)
{
    using enum Accessibility::Towards;
    // At most about 4000 characters before the paragraph and 6000 after it, which leaves part of
    // the 12'000 for the paragraph itself.
    constexpr qsizetype longestStart = longestBody / 3, longestEnd = longestBody / 2;
    const auto add = [this](const auto &paragraphs) {
        qsizetype length = 0;
        for (const auto &[element, text] : paragraphs) {
            toldParagraphs << element;
            addLine(text);
            length += text.size();
        }
        return length;
    };
    // Only the first paragraph told looks backwards. The result runs from the nearest one towards
    // the start, hence the reversal into reading order.
    auto before = toldParagraphs.isEmpty() ? accessibility.paragraphsFrom(paragraph, Start, longestStart)
                                           : QList<std::pair<AccessibleElement, QString>>();
    std::ranges::reverse(before);
    const qsizetype heading = lines.size();
    // Reaching the limit is taken as a sign that more lies before. The note goes to the remembered
    // index, above the paragraphs just added.
    if (add(before) >= longestStart)
        lines.insert(heading, u"(The text begins before this.)"_s);
    toldParagraphs << paragraph;
    addLine(text);
    // With |= the call to add() runs even if isCut is already true; || would skip it and lose the
    // text.
    isCut |= add(accessibility.paragraphsFrom(paragraph, End, longestEnd)) >= longestEnd;
}

// A window may hold several web areas. Only the first clears the lines, later ones append to them.
void Harvest::addPage(const AccessibleElement &page, const AccessibleDetails &details)
{
    // The words of the browser's own controls would pass for the text of a page that has not loaded yet.
    if (!std::exchange(hasPage, true))
        lines.clear();
    // A mail lies in a frame of the page that shows its sender and subject.
    const bool isMail = Text::startsWithAny(details.url.value_or(QString()), {u"mailbox:", u"imap:"});
    const QList<AccessibleElement> around = isMail ? accessibility.boxesAround(page) : QList<AccessibleElement>();
    PageText text(accessibility, longestBody);
    // For a mail this is the second box around the frame. If there is none, or the page is no
    // mail, value() falls back on the page itself.
    text.read(around.value(1, page));
    lines << text.lines();
    isCut |= text.isCut();
    controls << text.controls();
    areas << text.areas();
}

void Harvest::addSheet(const AccessibleElement &sheet)
{
    const QList<AccessibleCell> shown = accessibility.cellsOnScreen(sheet);
    if (shown.isEmpty())
        return;
    if (DesktopAXPolicy::decimalPointOfSheets() == ","_L1)
        addLine(u"Formulas here need a decimal comma, semicolons, and functions in the language of the menus."_s);
    addCells(u"The rows in view (in row 7, “B=” stands before the text of cell B7):"_s, shown);
    const auto [away, isAll] = accessibility.cellsAround(sheet, shown);
    // With nothing out of view there is no heading either. If the reading was not complete, the
    // heading is added even without rows, as it says that there may be more.
    if (away.isEmpty() && isAll)
        return;
    // One past the heading that addCells() adds first. For 20 rows the list grows by 21 lines, and
    // rowsAway becomes 20.
    firstRowAway = lines.size() + 1;
    // A sum over the rows that were read would pass for that of all.
    addCells(isAll ? u"Rows out of view:"_s : u"Rows out of view, there may be more:"_s, away);
    rowsAway = lines.size() - firstRowAway;
}

/// Leaves out what doesn't fit from the middle: a sheet has its headings at the beginning, and its sums at the end.
void Harvest::shortenSheet()
{
    constexpr qsizetype fewestRows = 10, longestNote = 130;
    qsizetype surplus = lines.join(u'\n').size() - longestBody;
    // Rows in view are never taken out, and ten others stay even if the text remains too long.
    // This test also ensures that the loop runs at least once, as minmax() needs a filled list.
    if (surplus <= 0 || rowsAway <= fewestRows)
        return;
    // Makes room for the note that is put in below.
    surplus += longestNote;
    QList<int> leftOut;
    for (; surplus > 0 && rowsAway > fewestRows; --rowsAway) {
        // Takes the middle of the rows that remain, so the gap grows evenly. Of rows 0 to 19,
        // number 10 goes first, then 9, then 11.
        const QString row = lines.takeAt(firstRowAway + rowsAway / 2);
        // The extra one is the line break that joins the rows.
        surplus -= row.size() + 1;
        leftOut << row.section(u':', 0, 0).toInt();
    }
    const auto [first, last] = std::ranges::minmax(leftOut);
    // Just where the gap is: with 3 of 20 rows gone, 17 remain, and the note goes before offset 9,
    // between the old rows 8 and 12.
    lines.insert(
        firstRowAway + (rowsAway + 1) / 2,
        u"(Rows %1 to %2 are left out here, except those in view. To read them, press a cell there and look again.)"_s
            .arg(first)
            .arg(last));
}

void Harvest::addCells(const QString &heading, const QList<AccessibleCell> &cells)
{
    addLine(heading);
    // The inner loop moves the same iterator on, by at least one cell, so there is no step here.
    // Cells of a row must follow each other to share a line. For row index 6 the number is “7”,
    // and cell B7 becomes “B=” and its text in a line that begins with “7: ”.
    for (auto cell = cells.begin(); cell != cells.end();) {
        const QString number = QString::number(cell->row + 1);
        QStringList row;
        for (const int index = cell->row; cell != cells.end() && cell->row == index; ++cell)
            row << QString(cell->address).remove(number) + u'=' + cell->text;
        addLine(number + ": "_L1 + row.join(u" · "_s));
    }
}

void Harvest::addLine(QString text)
{
    // Makes one line of any text. Callers may pass empty or blank text, which adds nothing.
    text = text.remove(QChar::ObjectReplacementCharacter).simplified();
    if (!text.isEmpty())
        lines << Text::clipped(text, longestBody / 2); // a text file is one line, and a whole one would not fit
}

// The list must not be empty, which read() ensures. If no window is found to cover the target,
// title, activity and size are compared in that order, so a small window with the right title
// beats a large active one. An empty title is ruled out since every string starts with it.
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
    // Without a process or the permission, only the fallback title comes back, and the application
    // is not asked.
    if (pid <= 0 || !AccessibilityGate::isTrusted())
        return {.title = unlessEmpty(fallbackTitle)};
    accessibility.switchOn();
    const auto application = accessibility.application(pid);
    const auto windows = application ? accessibility.children(*application) : QList<AccessibleElement>();
    if (windows.isEmpty())
        return {.title = unlessEmpty(fallbackTitle)};

    // In the same order as windows, so one index serves both lists.
    const QList<AccessibleDetails> details = accessibility.details(windows);
    const qsizetype best = bestWindow(details, bounds, fallbackTitle);
    Harvest harvest{accessibility};
    harvest.run(windows[best], details[best]);

    QString title = unlessEmpty(Text::first(details[best].title.simplified(), longestName)).value_or(fallbackTitle);
    // The first line of 41 to 279 characters stands in for a title that says too little.
    const auto substitute = std::ranges::find_if(harvest.lines, [](const QString &line) {
        return Text::isLongerThan(line, 40) && !Text::isLongerThan(line, 279);
    });
    if (!isUsefulBrowserTitle(title) && substitute != harvest.lines.end())
        title = *substitute;
    QString text = joined(harvest.lines, longestBody);
    // isCut tells of text that was never gathered; the comparison finds what joined() left out.
    if (harvest.isCut || text != harvest.lines.join(u'\n'))
        text += "\n(The page goes on.)"_L1;
    return {unlessEmpty(title), harvest.url, unlessEmpty(text), dedupeControls(harvest.controls), harvest.areas};
}

QCoro::Task<Snapshot> BrowserAXContext::readWithRetry(int pid, QRectF bounds, QString fallbackTitle,
                                                      qsizetype minBodyChars, std::stop_token stop)
{
    // Captures copies, as it runs in the background while this coroutine is suspended.
    const auto readOnce = [=] { return read(pid, bounds, fallbackTitle); };
    const Snapshot first = co_await Background::ResultOf(readOnce);
    const qsizetype length = lengthOf(first.visibleText);
    const bool hasTitle = isUsefulBrowserTitle(first.title.value_or(fallbackTitle));
    // If minBodyChars is 200, a text of 30 characters is enough with a useful title, but leads to
    // a second reading without one.
    if (stop.stop_requested() || length >= minBodyChars || (hasTitle && length >= 24))
        co_return first;

    co_await Platform::current().clock->sleep(retryDelay, stop);
    // A stop during the wait still gives the first reading.
    if (stop.stop_requested())
        co_return first;
    const Snapshot second = co_await Background::ResultOf(readOnce);
    // One gain is enough: a longer text, a longer title, or an address where there was none. On a
    // tie the first reading stays.
    const bool isBetter = lengthOf(second.visibleText) > length || lengthOf(second.title) > lengthOf(first.title)
        || (second.url && !first.url);
    co_return isBetter ? second : first;
}
