#include "Desktop/Page/PageText.h"

#include "Desktop/Page/PageHarvestPolicy.h"
#include "Platform/Expression.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto screenTime = 4s;
constexpr auto restTime = 1s;
constexpr auto navigationTime = 300ms;
constexpr int deepest = 60; // a faulty program may be its own child
constexpr qsizetype longestLine = 6'000;
constexpr QChar partSign = QChar::ObjectReplacementCharacter;
constexpr QChar edgeSign(0x1F); ///< of a box within a line

void PageText::read(const AccessibleElement &page)
{
    m_stage = OnScreen;
    m_end = QDeadlineTimer(screenTime);
    for (const Part &part : partsOf({.parts = {page}}))
        read(part, 0);
    endLine();
    if (!m_scrolledAway.isEmpty())
        m_lines << u"Elsewhere on the page:"_s;
    m_stage = Rest;
    m_end = QDeadlineTimer(restTime);
    for (const Part &part : std::exchange(m_scrolledAway, {}))
        place(part, 0);
    m_stage = Navigation;
    m_end = QDeadlineTimer(navigationTime);
    for (const Part &part : std::exchange(m_navigation, {}))
        place(part, 0);
}

void PageText::readMessage(const AccessibleElement &dialog)
{
    m_hasButtons = false;
    m_end = QDeadlineTimer(restTime);
    for (const Part &part : partsOf({.parts = {dialog}}))
        read(part, 0);
    endLine();
}

QStringList PageText::between(const QList<AccessibleElement> &controls, const AccessibleElement &page)
{
    m_marked = controls;
    m_hasButtons = false; // each row has the same
    m_stage = Rest;
    m_end = QDeadlineTimer(screenTime);
    for (const Part &part : partsOf({.parts = {page}}))
        read(part, 0);
    endLine();
    const QStringList pieces = m_lines.join(u'\n').split(partSign); // the odd ones are the controls' numbers
    const auto linesOf = [&pieces](qsizetype index) { return pieces[index].split(u'\n', Qt::SkipEmptyParts); };
    const QList<AccessibleDetails> details = m_accessibility.details(controls);
    int before = 0, behind = 0; // only what is on the screen tells which words share its line
    for (qsizetype index = 1; index < pieces.size(); index += 2) {
        const bool beginsLine = pieces[index - 1].isEmpty() || pieces[index - 1].endsWith(u'\n');
        const bool endsLine = pieces[index + 1].isEmpty() || pieces[index + 1].startsWith(u'\n');
        if (details[pieces[index].toInt()].isShowing)
            ++(beginsLine && !endsLine ? behind : before);
    }
    const bool isBehind = behind > before;
    const qsizetype usual = pieces.size() > 3 ? linesOf(2).size() : 1;
    QStringList texts(controls.size());
    for (qsizetype index = 1; index < pieces.size(); index += 2) {
        const qsizetype piece = isBehind ? index + 1 : index - 1;
        QStringList lines = linesOf(piece);
        if (piece == 0 || piece == pieces.size() - 1) // it has the rest of the page, too
            lines = isBehind ? lines.mid(0, usual) : lines.mid(std::max<qsizetype>(lines.size() - usual, 0));
        texts[pieces[index].toInt()] = lines.join(u' ').simplified();
    }
    return texts;
}

QList<PageText::Part> PageText::partsOf(const AccessibleContent &content) const
{
    constexpr qsizetype askedAtOnce = 32; // a busy browser would not answer more in time
    QList<Part> parts;
    for (qsizetype first = 0; first < content.parts.size() && !m_end.hasExpired(); first += askedAtOnce) {
        const QList<AccessibleElement> elements = content.parts.mid(first, askedAtOnce);
        const QList<AccessibleDetails> details = m_accessibility.details(elements);
        QList<AccessibleElement> readable;
        for (qsizetype index = 0; index < elements.size(); ++index) {
            if (!details[index].isSecure)
                readable << elements[index];
        }
        QList<AccessibleContent> contents = m_accessibility.contents(readable);
        for (qsizetype index = 0; index < elements.size(); ++index) {
            parts << Part{elements[index], details[index],
                          details[index].isSecure ? AccessibleContent() : contents.takeFirst()};
        }
    }
    return parts;
}

PageText::Flow PageText::flowOf(const Part &part)
{
    const QString &layout = part.content.layout, &role = part.details.role;
    if (role == "AXCell"_L1 || layout == "table-cell"_L1)
        return Flow::Cell;
    const bool isInline = layout.isEmpty() // as in WebKitGTK, and for Chrome's plain text
        ? Text::isAmong(role, {u"AXStaticText", u"AXLink", u"AXButton", u"AXImage"})
        : layout.startsWith("inline"_L1) || Text::isAmong(role, {u"AXMenu", u"AXMenuItem"});
    return isInline ? Flow::Inline : Flow::Block;
}

/// A button or picture may be called more than it shows: "Lunch, Wednesday at 12".
QString PageText::wordsOf(const Part &part)
{
    const auto &[element, details, content] = part;
    const bool isCalled = Text::isAmong(
        details.role,
        {u"AXButton", u"AXLink", u"AXImage", u"AXStaticText", u"AXMenuItem", u"AXCheckBox", u"AXRadioButton"});
    const QString text = content.text.simplified();
    if (isCalled && text.size() < PageHarvestPolicy::longestName && details.title.contains(text))
        return Text::first(details.title, PageHarvestPolicy::longestName);
    return details.isTerminal ? Text::last(content.text, longestLine) : content.text; // what is new stands at its end
}

void PageText::read(const Part &part, int depth)
{
    const bool isFull = (m_room <= 0 || m_end.hasExpired()) && m_stage != Navigation;
    m_isCut |= isFull;
    if (isFull || m_end.hasExpired() || depth > deepest)
        return;
    if (const qsizetype mark = m_marked.indexOf(part.element); mark >= 0)
        m_line += u" %1%2%1"_s.arg(partSign).arg(mark);
    if (!m_hasButtons && part.details.role == "AXButton"_L1)
        return;
    if (const auto control = PageHarvestPolicy::controlOf(part.details))
        m_controls << *control;
    const AccessibleContent &content = part.content;
    const bool hasParts = content.text.isEmpty() ? !content.parts.isEmpty() : content.text.contains(partSign);
    if (part.details.role == "AXTextArea"_L1)
        m_areas.emplace_back(part.element, hasParts ? QString(partSign) : content.text);
    QList<Part> parts = hasParts ? partsOf(content) : QList<Part>();
    // In Chrome even plain text has elements of its own, and each tells whether it is on the screen.
    const bool isAllInParts = hasParts && content.text.count(partSign) < parts.size();
    bool isAway = false; // Chrome has the words of plain boxes one after the other
    QString own = hasParts ? content.text : wordsOf(part);
    if (!isAllInParts && Text::isLongerThan(own, std::max(m_room, longestLine))) { // a log has at its end what failed
        const QString begin = Text::first(own, m_room * 2 / 3), end = Text::last(own, m_room / 4);
        own = begin + u"\n(Some is left out here.)\n"_s + end;
        parts = parts.first(std::min(begin.count(partSign), parts.size()))
            + parts.last(std::min(end.count(partSign), parts.size()));
    }
    for (const QChar sign : isAllInParts ? QString(parts.size(), partSign) : own) {
        if (sign == u'\n')
            endLine();
        else if (sign != partSign)
            m_line += sign;
        else if (const Part next = parts.isEmpty() ? Part() : parts.takeFirst(); m_stage == OnScreen
                 && !next.details.isShowing && (isAway || isAllInParts || flowOf(next) == Flow::Block)) {
            isAway = true;
            m_scrolledAway << next;
        } else {
            isAway = false;
            if (isAllInParts)
                keepApart(next);
            place(next, depth + 1);
        }
    }
}

/// Chrome has no elements for boxes that only place their words, so these would run into the words before them.
void PageText::keepApart(const Part &next)
{
    const auto &frame = next.details.frame;
    const bool isOnLine = frame ? frame->top() < m_last.bottom() && frame->bottom() > m_last.top() : m_marked.isEmpty();
    m_last = frame.value_or(m_last);
    const QString &text = next.content.text;
    const bool hasSpace = !m_line.isEmpty() && m_line.back().isSpace() && !m_line.trimmed().endsWith(partSign);
    if (m_line.isEmpty() || hasSpace || text.startsWith(u' ') || text.startsWith(u'.') || text.startsWith(u','))
        return;
    if (isOnLine)
        m_line += u' ';
    else
        endLine();
}

void PageText::place(const Part &part, int depth)
{
    const Flow flow = flowOf(part);
    if (part.content.isNavigation && m_stage != Navigation) {
        m_navigation << part;
    } else if (flow == Flow::Cell) {
        readCell(part, depth);
    } else if (flow == Flow::Block) {
        endLine();
        read(part, depth);
        endLine();
    } else if (part.details.isShowing || part.details.role != "AXMenuItem"_L1) { // a closed list shows only its choice
        const QString edge = part.content.layout.startsWith("inline-"_L1) ? QString(edgeSign) : QString();
        m_line += edge;
        read(part, depth);
        m_line += edge;
    }
}

/// Browsers have left out all blanks that they don't show. Code is laid out by the others.
static QString withItsBlanks(QString line)
{
    static const Expression edges(uR"(\s*\x1F[\s\x1F]*)"), otherBlank(uR"([^\S\t])"), ends(uR"(\A (?=\S)|\s+\z)");
    return line.replace(edges, u" "_s).replace(otherBlank, u" "_s).remove(ends);
}

/// The cells of a row share its line, unless one has several lines itself: old pages are laid out as tables.
void PageText::readCell(const Part &cell, int depth)
{
    const QString before = std::exchange(m_line, {});
    const QStringList above = std::exchange(m_lines, {});
    const qsizetype room = m_room;
    read(cell, depth);
    endLine();
    const QStringList own = std::exchange(m_lines, above);
    m_line = before;
    if (own.size() > 1) {
        endLine();
        m_lines << own;
    } else if (!own.isEmpty()) {
        m_room = room;
        m_line += withItsBlanks(m_line).isEmpty() ? own.first() : edgeSign + u"· "_s + own.first();
    }
}

void PageText::endLine()
{
    const QString line = Text::first(withItsBlanks(std::exchange(m_line, {})), longestLine);
    if (line.isEmpty() || m_stage == Navigation)
        return;
    m_room -= Text::count(line) + 1;
    if (m_room >= 0)
        m_lines << line;
    else
        m_isCut = true;
}
