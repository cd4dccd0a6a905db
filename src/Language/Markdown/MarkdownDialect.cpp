/*
 * Turns loosely written markdown into a strict form for a parser, with side lists for what that
 * form doesn't carry. Writer walks the lines once, tells fences, blank lines and rules, code
 * without a fence, tables and prose apart in that order, and appends strict lines to m_strict.
 * Items all become "- " lines and code blocks become placeholders, while their markers, levels and
 * code lines go to m_items and m_codes in the same order, so a reader has to take them in turn.
 * m_kind remembers what is open, and begin() puts a blank line where that changes.
 */
#include "Language/Markdown/MarkdownDialect.h"

#include "Language/CodeFences.h"
#include "Language/Markdown/StrictProse.h"
#include "Platform/Expression.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

namespace {

// A tab counts as four columns wherever it stands.
qsizetype columnOf(QStringView line)
{
    qsizetype column = 0;
    for (const QChar c : line) {
        if (!c.isSpace())
            break;
        column += c == u'\t' ? 4 : 1;
    }
    return column;
}

// In characters, not columns: a tab is one here, so the result can cut a string.
qsizetype indentOf(const QString &line)
{
    return std::ranges::find_if_not(line, [](QChar c) { return c.isSpace(); }) - line.begin();
}

struct ItemLine
{
    QString text;
    MarkdownDialect::Item item;
};

// A space and something more must follow the sign, so "**bold**" is no item. "    3) eggs" yields
// the marker "3.", the text "eggs" and level 2, from four columns. Ticks and crosses stay as they
// are, and the other bullets become "•".
std::optional<ItemLine> itemIn(const QString &line)
{
    static const Expression marker(uR"(^\s*+(?:[-*•+]|([✓✗✔✘])|(\d+)[.)])\s++(?=\S))");
    const auto match = marker->match(line);
    if (!match.hasMatch())
        return std::nullopt;
    const QString sign = match.hasCaptured(2) ? match.captured(2) + u'.'
        : match.hasCaptured(1)                ? match.captured(1)
                                              : u"•"_s;
    return ItemLine{line.sliced(match.capturedEnd()).trimmed(), {sign, int(columnOf(line) / 2)}};
}

// Three or more of one sign, also with spaces between. "* * *" would pass as an item too, so
// writeNext() has to ask this first.
bool isRule(const QString &line)
{
    static const Expression rule(uR"(^\s*+([-*_])(?:\s*+\1){2,}+\s*$)");
    return rule->match(line).hasMatch();
}

bool isTableLine(QStringView line)
{
    return line.contains(u'|') && line.trimmed().size() > 2;
}

bool isTableSeparator(const QString &line)
{
    static const Expression separator(uR"(^\|?[\s:-]+\|[\s|:-]+$)");
    return line.contains(u'-') && separator->match(line.trimmed()).hasMatch();
}

/// A pipe within code does not end a cell.
QStringList cellsOf(const QString &line)
{
    // Code spans and escaped signs are matched only to be skipped, as a bare pipe alone fills the
    // second group. "| a | `b|c` |" gives "", "a", "`b|c`" and "".
    static const Expression border(uR"((?<!`)(`++)(?!`).*?(?<!`)\1(?!`)|\\.|(\|))");
    const QString row = line.trimmed();
    QStringList cells;
    qsizetype start = 0;
    for (const QRegularExpressionMatch &match : border->globalMatch(row)) {
        if (!match.hasCaptured(2))
            continue;
        cells << row.sliced(start, match.capturedStart() - start).trimmed();
        start = match.capturedEnd();
    }
    cells << row.sliced(start).trimmed();
    // Just the one empty piece outside each border goes. "| | b |" keeps its empty first cell, so
    // "b" stays in the second column.
    if (cells.constFirst().isEmpty())
        cells.removeFirst();
    if (!cells.isEmpty() && cells.constLast().isEmpty())
        cells.removeLast();
    return cells;
}

/// Without a fence, the indents below a line that opens something tell code.
bool isCodeWithoutFence(const QStringList &paragraph)
{
    if (itemIn(paragraph.constFirst()))
        return false;
    // "def f():" above "    return 1" is such a pair. Calling back() relies on paragraph() holding
    // no blank lines.
    const auto opensBlock = [](const QString &line, const QString &next) {
        return QStringView(u"{[(:").contains(line.trimmed().back()) && columnOf(next) >= columnOf(line) + 2
            && !itemIn(line) && !itemIn(next);
    };
    return std::ranges::adjacent_find(paragraph, opensBlock) != paragraph.cend();
}

class Writer
{
public:
    explicit Writer(const QString &text) : m_lines(QString(text).remove(u'\r').split(u'\n')) {}

    MarkdownDialect write()
    {
        while (m_next < m_lines.size())
            writeNext();
        return {m_strict.join(u'\n'), m_items, m_codes};
    }

private:
    // None means that nothing is open: at the start, or after begin() wrote a blank line.
    enum class Kind { None, Prose, Item, Quote, Definition };

    void writeNext()
    {
        const QString &line = m_lines[m_next];
        const QString bare = line.trimmed();
        // Asks m_fences itself, not a copy as isFence() does, so that it knows of the open fence
        // when writeFencedCode() looks for the closing one.
        if (m_fences.isFence(line))
            return writeFencedCode();
        if (Text::isAmong(bare, {u"-", u"*", u"•", u"+"})) { // an item that has no words yet
            ++m_next;
        } else if (bare.isEmpty() || isRule(line)) {
            // A rule leaves only a blank line, since "---" right below a text would make that text
            // a heading.
            begin(Kind::None);
            ++m_next;
        } else if (m_kind == Kind::None && !bare.startsWith(u'|') && isCodeWithoutFence(paragraph(m_next))) {
            writeUnfencedCode();
        } else if (isTableLine(bare) && (bare.startsWith(u'|') || isTableSeparator(m_lines.value(m_next + 1)))) {
            writeTable();
        } else {
            // joinedLine() moves m_next on first, so headingIn() finds the line below at m_next.
            writeProse(joinedLine());
        }
    }

    void writeProse(const QString &line)
    {
        static const Expression summary(uR"((?i)^(\*\*|__)?TL;DR\b[ \t]*+[:—–-]?(?(1)\1)[ \t]*+[:—–-]?[ \t]*)");
        static const Expression definition(uR"(^\[[^\]\n]++\]:[ \t]*+<?(?i:https?://))");
        const QString text = line.trimmed().remove(summary);
        if (const auto heading = headingIn(text)) {
            begin(Kind::None);
            m_strict << "## "_L1 + StrictProse().strict(*heading);
            begin(Kind::None);
        } else if (text.startsWith(u'>') && !text.startsWith(u">=")) {
            // ">= 5" is a comparison and goes on as prose, where withoutBlockMark() escapes its
            // first sign.
            begin(Kind::Quote);
            m_strict << "> "_L1 + withoutBlockMark(m_prose.strict(text.sliced(1).trimmed()));
        } else if (const auto item = itemIn(line)) {
            m_items << item->item;
            // Has to be read before begin() overwrites m_kind.
            m_items.last().isFirst = m_kind != Kind::Item;
            begin(Kind::Item);
            // begin() renews m_prose only when the kind changes, so a second item in a row would
            // otherwise share the first one's.
            m_prose = {};
            m_strict << "- "_L1 + withoutBlockMark(m_prose.strict(item->text));
        } else if (definition->match(text).hasMatch()) {
            // Markdown lets no definition interrupt a paragraph, so the blank line from begin() is
            // needed after prose.
            begin(Kind::Definition);
            m_strict << text;
        } else if (m_kind == Kind::Item && columnOf(line) >= 2) { // the item goes on
            // Two spaces are the width of "- ", which keeps the line within the item.
            m_strict << "  "_L1 + withoutBlockMark(m_prose.strict(text));
        } else if (!text.isEmpty()) {
            begin(Kind::Prose);
            m_strict << withoutBlockMark(m_prose.strict(text));
        }
    }

    std::optional<QString> headingIn(const QString &line) const
    {
        static const Expression heading(uR"(^#{1,6}\s++(.*?)(?:\s++#++)?$)");
        static const Expression boldLine(uR"(^\*\*([^*]{1,60}+)\*\*(:?)$)");
        // Any other short line may be a command, a name or a greeting.
        static const Expression knownHeading(
            uR"((?i)^(?:Next|Watch|Context|Progress|Top pick|Alternatives|Ideas|Summary|)"
            uR"(Plan|Next steps|Key takeaway)(?::?$|\b.*:$))");
        if (const auto match = heading->match(line); match.hasMatch())
            return match.captured(1);
        // "**Do:**" and "**Do**:" both give "Do:". A bold line that ends like a sentence stays
        // prose.
        if (const auto bold = boldLine->match(line);
            bold.hasMatch() && !QStringView(u".?!").contains(bold.capturedView(1).back()))
            return bold.captured(1) + bold.captured(2);
        const bool leadsToText = !m_lines.value(m_next).trimmed().isEmpty();
        return leadsToText && line.size() <= 40 && knownHeading->match(line).hasMatch() ? std::optional(line)
                                                                                        : std::nullopt;
    }

    /// Code between backticks may go on in the next line.
    QString joinedLine()
    {
        QString text = joinedFormula();
        // "Run `git" and "status` now" become one line, after which no code is open and the loop
        // ends. An empty or missing next line has no backtick, so the later conditions, which
        // index and call front(), are not reached for it.
        while (hasOpenCode(text) && hasOpenCode(m_lines.value(m_next)) && !isFence(m_lines[m_next])
               && !itemIn(m_lines[m_next]) && !QStringView(u"#>|").contains(m_lines[m_next].trimmed().front()))
            text += u' ' + m_lines[m_next++].trimmed();
        return text;
    }

    static bool hasOpenCode(QString line)
    {
        static const Expression code(uR"((?<!`)(`++)(?!`).*?(?<!`)\1(?!`))");
        // Whole spans are taken out first, so a backtick that is left has no partner.
        return line.contains(u'`') && line.remove(code).contains(u'`');
    }

    /// A formula may take several lines.
    QString joinedFormula()
    {
        QString text = m_lines[m_next++];
        const auto isOpen = [&text] {
            return (text.contains("\\["_L1) && text.lastIndexOf("\\["_L1) > text.lastIndexOf("\\]"_L1))
                || text.count("$$"_L1) % 2 == 1;
        };
        constexpr qsizetype mostLines = 12;
        if (!isOpen())
            return text;
        const qsizetype first = m_next;
        const QString opening = text;
        while (isOpen() && m_next < m_lines.size() && m_next < first + mostLines)
            text += u' ' + m_lines[m_next++].trimmed();
        if (!isOpen())
            return text;
        // Nothing closed the formula within twelve lines, so the lines taken are given back and a
        // stray "$$" swallows no text.
        m_next = first;
        return opening;
    }

    /// What is no list or heading may begin like one.
    static QString withoutBlockMark(QString line)
    {
        static const Expression mark(uR"(^(?:([#>+=|-])|(\d{1,9})([.)])))");
        const bool isNumber = !line.isEmpty() && line.front().isDigit();
        // "2008. It" becomes "2008\. It" and "#tag" becomes "\#tag". The groups differ, so each
        // case needs its own replacement.
        return line.replace(mark, isNumber ? uR"(\2\\3)"_s : uR"(\\1)"_s);
    }

    /// Ends whatever else was written before.
    void begin(Kind kind)
    {
        // Lines of one kind in a row share m_prose and get no blank line, while None writes one at
        // each call.
        if (m_kind != kind || kind == Kind::None) {
            m_strict << QString();
            m_prose = {};
        }
        m_kind = kind;
    }

    /// Up to a blank line, a fence or a table.
    QStringList paragraph(qsizetype first) const
    {
        // Yields an empty list if the first line is itself an end, which writeUnfencedCode()
        // relies on to stop.
        const auto end = std::find_if(m_lines.cbegin() + first, m_lines.cend(), [this](const QString &line) {
            const QString bare = line.trimmed();
            return bare.isEmpty() || bare.startsWith(u'|') || isFence(bare);
        });
        return m_lines.mid(first, end - m_lines.cbegin() - first);
    }

    void writeCode(const QStringList &code)
    {
        begin(Kind::None);
        // Neither a placeholder nor an entry in m_codes is written for blank code, so the two stay
        // in step.
        if (code.join(QString()).trimmed().isEmpty())
            return;
        m_strict << u"```"_s << u"code"_s << u"```"_s;
        m_codes << code;
        begin(Kind::None);
    }

    void writeFencedCode()
    {
        const qsizetype indent = columnOf(m_lines[m_next++]);
        // A model may indent only the fence. Its first line shows that, and later indents are then the code's own.
        const auto first = std::find_if(m_lines.cbegin() + m_next, m_lines.cend(),
                                        [](const QString &line) { return !line.trimmed().isEmpty(); });
        // Never more than the first line's own indent. With the fence at 2 and that line at 6
        // spaces, 2 are cut and 4 stay.
        const QString margin = first == m_lines.cend() ? QString() : first->first(std::min(indentOf(*first), indent));
        QStringList code;
        for (; m_next < m_lines.size() && !m_fences.isFence(m_lines[m_next]); ++m_next) {
            const QString &line = m_lines[m_next];
            // Cuts only what the line shares with the margin, so a line with less indent loses no
            // code.
            code << line.sliced(std::ranges::mismatch(line, margin).in1 - line.begin());
        }
        // Skips the closing fence. Without one, m_next ends up beyond the last line, which write()
        // allows for.
        ++m_next;
        writeCode(code);
    }

    void writeUnfencedCode()
    {
        QStringList code;
        // Goes on over blank lines, which shrink to one, while the next paragraph is indented. An
        // indented fence or table line gives an empty paragraph and must end the loop, or m_next
        // would stand still.
        do {
            const QStringList part = paragraph(m_next);
            if (!code.isEmpty())
                code << QString();
            code << part;
            m_next += part.size();
            while (m_next < m_lines.size() && m_lines[m_next].trimmed().isEmpty())
                ++m_next;
        } while (m_next < m_lines.size() && columnOf(m_lines[m_next]) >= 2 && !paragraph(m_next).isEmpty());
        writeCode(code);
    }

    bool isFence(const QString &line) const { return CodeFences(m_fences).isFence(line); }

    void writeTable()
    {
        QStringList lines;
        QList<QStringList> rows;
        qsizetype columns = 0;
        for (; m_next < m_lines.size() && isTableLine(m_lines[m_next]) && !itemIn(m_lines[m_next]); ++m_next) {
            lines << m_lines[m_next].trimmed();
            // The written separator is dropped, as a new one that fits the widest row follows the
            // header.
            const QStringList cells = isTableSeparator(lines.constLast()) ? QStringList() : cellsOf(lines.constLast());
            columns = std::max(columns, cells.size());
            if (!cells.isEmpty())
                rows << cells;
        }
        // A single column is no table, so its lines are written as text, each between blank lines.
        if (rows.isEmpty() || rows.constFirst().size() < 2) {
            for (const QString &line : std::as_const(lines)) {
                begin(Kind::None);
                m_strict << withoutBlockMark(StrictProse().strict(line));
            }
            return begin(Kind::None);
        }
        begin(Kind::None);
        writeRow(rows.takeFirst(), columns);
        m_strict << u"|"_s + u"---|"_s.repeated(columns);
        for (const QStringList &row : std::as_const(rows))
            writeRow(row, columns);
        begin(Kind::None);
    }

    void writeRow(const QStringList &cells, qsizetype columns)
    {
        // A table splits at pipes even within code, so those that cellsOf() kept in a cell are
        // escaped again. Cells missing at the end of a row come out empty.
        static const Expression pipe(uR"((?<!\\)\|)");
        QString row = u"|"_s;
        for (qsizetype column = 0; column < columns; ++column)
            row += u' ' + StrictProse().strict(cells.value(column)).replace(pipe, uR"(\|)"_s) + " |"_L1;
        m_strict << row;
    }

    const QStringList m_lines;
    qsizetype m_next = 0;
    CodeFences m_fences;
    Kind m_kind = Kind::None;
    StrictProse m_prose; ///< of the paragraph
    QStringList m_strict;
    QList<MarkdownDialect::Item> m_items;
    QList<QStringList> m_codes;
};

} // namespace

MarkdownDialect MarkdownDialect::strict(const QString &text)
{
    return Writer(text).write();
}
