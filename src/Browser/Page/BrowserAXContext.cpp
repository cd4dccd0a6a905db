#include "Browser/Page/BrowserAXContext.h"

#include "Browser/Page/PageHarvestPolicy.h"
#include "Desktop/AccessibilityGate.h"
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
        bool isInPage = false;
    };

    const Accessibility &accessibility;
    QDeadlineTimer end{readingTime};
    int nodes = 0;
    std::optional<QString> url = {};
    QStringList lines = {};
    QList<Control> controls = {};
    bool hasPage = false;
    QList<std::tuple<AccessibleElement, AccessibleDetails, Place>> toolbars = {};

    bool isOver() const { return nodes >= mostNodes || end.hasExpired(); }
    void run(const AccessibleElement &window, const AccessibleDetails &details);
    void visit(const AccessibleElement &element, const AccessibleDetails &details, Place place);
    void take(const AccessibleDetails &details, Place place);
    enum class Length { Useful, Any };
    void addLine(QString text, Length length = Length::Useful);
    void addWhole(const QString &text, bool isTerminal);
    QString cellText(const AccessibleElement &cell) const;
};

/// Toolbars come last: the page has the first claim on time and room.
void Harvest::run(const AccessibleElement &window, const AccessibleDetails &details)
{
    visit(window, details, {});
    if (hasPage)
        end = std::min(end, QDeadlineTimer(toolbarTime));
    while (!toolbars.isEmpty()) {
        const auto [element, theirs, place] = toolbars.takeFirst();
        visit(element, theirs, place);
    }
}

void Harvest::visit(const AccessibleElement &element, const AccessibleDetails &details, Place place)
{
    if (isOver() || place.depth > deepest || place.nesting > deepestNesting)
        return;
    place.isInPage |= details.role == "AXWebArea"_L1;
    // The words of the browser's own controls would pass for the text of a page that has not loaded yet.
    if (place.isInPage && !std::exchange(hasPage, true))
        lines.clear();
    if (!details.isLayoutOnly) {
        take(details, place);
        ++place.depth;
    }
    if (details.isSecure) // a part within it may show the text that it masks
        return;
    ++place.nesting;

    const int mostAsked = place.isInPage ? mostChildren : mostSiblings;
    const auto children = accessibility.someChildren(element, 0, std::clamp(details.childCount, 0, mostAsked));
    const QList<AccessibleDetails> theirs = accessibility.details(children);
    // Firefox has no elements for plain text: a block holds its words itself, as a letter's paragraph does.
    const bool isParagraph = details.roleDescription == "paragraph"_L1;
    const bool holdsItsWords =
        (isParagraph || (place.isInPage && Text::isAmong(details.role, {u"AXGroup", u"AXRow", u"AXCell"})))
        && std::ranges::count(theirs, u"AXStaticText"_s, &AccessibleDetails::role) == 0;
    const bool isTableRow = place.isInPage && std::ranges::count(theirs, u"AXCell"_s, &AccessibleDetails::role) > 1;
    if (details.role == "AXTextArea"_L1) {
        addWhole(accessibility.text(element).value_or(AccessibleText()).value, details.isTerminal);
    } else if (isTableRow) {
        QStringList cells; // each alone is too short to be kept, and says nothing without the others
        for (const AccessibleElement &cell : children)
            cells << cellText(cell);
        cells.removeAll(QString());
        addLine(cells.join(u" · "_s), Length::Any);
    } else if (holdsItsWords) {
        addLine(accessibility.text(element).value_or(AccessibleText()).value,
                place.isInPage ? Length::Useful : Length::Any);
    } else if (isParagraph) {
        QString whole; // a bold or linked word alone is too short to be kept
        for (const AccessibleDetails &piece : theirs)
            whole += piece.title;
        addLine(whole);
    }
    int taken = 0;
    for (qsizetype index = 0; index < children.size() && taken < mostChildren; ++index) {
        // Passes over closed menus and the tabs in the background, but not over what is scrolled away in the page.
        if (!place.isInPage && !theirs[index].isShowing)
            continue;
        ++taken;
        if (!place.isInPage && theirs[index].role == "AXToolbar"_L1)
            toolbars.emplace_back(children[index], theirs[index], place);
        else
            visit(children[index], theirs[index], place);
    }
}

void Harvest::take(const AccessibleDetails &details, Place place)
{
    ++nodes;
    const QString address = details.url.value_or(QString()).trimmed();
    if (!url && Text::startsWithAny(address.toLower(), {u"http://", u"https://", u"file://"}))
        url = Text::first(address, longestName);
    if (const auto control = controlOf(details))
        controls << *control;
    if ((place.isInPage || !hasPage)
        && Text::containsAny(details.role.toLower(), {u"text", u"heading", u"link", u"web"})) {
        const bool isWhole = details.role == "AXTextArea"_L1; // its value is only the beginning
        for (const QString &text : {isWhole ? QString() : details.value, details.title, details.description})
            addLine(text, place.isInPage && details.role == "AXHeading"_L1 ? Length::Any : Length::Useful);
    }
}

/// The text of an editor or a terminal, with its lines. What is new in a terminal stands at its end.
void Harvest::addWhole(const QString &text, bool isTerminal)
{
    if (const QString whole = text.trimmed(); !whole.isEmpty())
        lines << (isTerminal ? Text::last(whole, longestBody / 2) : Text::first(whole, longestBody / 2));
}

QString Harvest::cellText(const AccessibleElement &cell) const
{
    QString text = accessibility.text(cell).value_or(AccessibleText()).value.remove(QChar::ObjectReplacementCharacter);
    if (text.trimmed().isEmpty()) { // Chrome has elements for plain text
        for (const AccessibleDetails &piece : accessibility.details(accessibility.someChildren(cell, 0, mostChildren)))
            text += piece.title + u' ';
    }
    return text.simplified();
}

void Harvest::addLine(QString text, Length length)
{
    text = text.remove(QChar::ObjectReplacementCharacter).simplified();
    // A text file is one element, and would be too long to be kept at all. A short heading may be the shop's name.
    if (isUsefulSnippet(text) || (length == Length::Any && !text.isEmpty()))
        lines << Text::first(text, longestBody / 2);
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
    return {unlessEmpty(title), harvest.url, unlessEmpty(dedupeJoin(harvest.lines, longestBody)),
            dedupeControls(harvest.controls)};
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
