/*
 * Parses a reply line by line. `parse` hands `Parser::read` each line with the one after it,
 * because a table or a heading may show only by what follows. Lines of one kind gather in a
 * pending member until a blank line, a heading, a fence or another kind of line makes `flush` turn
 * them into a block. `finish` has to come last, as it emits what is still pending.
 */
#include "Island/Chat/FormattedChatBody.h"

#include "Platform/Expression.h"
#include "Voice/SpeechSanitizer.h"

using namespace ChatBlocks;
using namespace Qt::StringLiterals;

namespace {

bool isTableSeparator(const QString &line)
{
    // The pattern alone would also match "| | |", a row of empty cells, hence the search for a
    // dash.
    static const Expression separator(uR"(^\|?[\s:-]+\|[\s|:-]+$)");
    return line.contains(u'-') && separator->match(line).hasMatch();
}

QStringList cellsOf(const QString &line)
{
    if (isTableSeparator(line))
        return {};

    // Splits at pipes without a backslash before them: "| a \| b | c |" gives "a | b" and "c". At
    // each end one empty cell is dropped, the one outside the border, so an empty first column
    // keeps its place.
    static const Expression border(uR"((?<!\\)\|)");
    QStringList cells = line.split(border);
    for (QString &cell : cells)
        cell = cell.replace("\\|"_L1, "|"_L1).trimmed();
    if (cells.constFirst().isEmpty())
        cells.removeFirst();
    if (!cells.isEmpty() && cells.constLast().isEmpty())
        cells.removeLast();
    return cells;
}

std::optional<Table> parseTable(const QStringList &lines)
{
    QList<QStringList> rows;
    for (const QString &line : lines) {
        if (const QStringList cells = cellsOf(line); !cells.isEmpty())
            rows << cells;
    }
    // The first line that isn't a separator is the header. With fewer than two cells there it is
    // no table, and `emitTable` falls back to prose.
    if (rows.isEmpty() || rows.constFirst().size() < 2)
        return std::nullopt;
    return Table{rows.constFirst(), rows.mid(1)};
}

std::optional<Item> parseItem(const QString &rawLine)
{
    // Needs the untrimmed line, as two leading spaces make one level: four give level 2. The space
    // required after the marker keeps "-5" and "3.14" from being items. "12) Text" gets the marker
    // "12.", while a dash or bullet leaves it empty.
    static const Expression marker(uR"(^(\s*)(?:[-*•]|([✓✗✔✘])|(\d+)[\.\)])\s+)");
    const auto match = marker->match(rawLine);
    if (!match.hasMatch())
        return std::nullopt;
    Item item{.text = rawLine.mid(match.capturedEnd()).trimmed(), .level = int(match.capturedLength(1) / 2)};
    if (match.hasCaptured(2))
        item.marker = match.captured(2);
    else if (match.hasCaptured(3))
        item.marker = match.captured(3) + u'.';
    return item.text.isEmpty() ? std::nullopt : std::optional(item);
}

/// At most one of paragraph, list, quote, table and code is pending.
class Parser
{
public:
    void read(const QString &rawLine, const QString &nextLine)
    {
        // The order of the checks matters. The fence comes first, so that it can end the code, and
        // code comes before all else, so that its blank lines and its indentation are kept and
        // nothing in it is read as a heading or a list.
        const QString line = rawLine.trimmed();
        if (line == SpeechSanitizer::codeFence) {
            flush();
            m_isInCode = !m_isInCode;
        } else if (m_isInCode) {
            m_code.lines << rawLine;
        } else if (line.isEmpty()) {
            flush();
        } else if (isInTable(line, nextLine)) {
            append(m_tableLines, line);
        } else if (line.startsWith(SpeechSanitizer::headingMark)) {
            flush();
            // A heading is complete in one line, so it goes straight to the blocks, after what was
            // pending before it.
            m_blocks << Heading{line.sliced(SpeechSanitizer::headingMark.size()).trimmed()};
        } else if (!nextLine.isEmpty() && SpeechSanitizer::isSectionHeader(line)) {
            flush();
            m_blocks << Heading{line};
        } else if (line.startsWith(u'>')) {
            append(m_quoteLines, line.sliced(1).trimmed());
        } else if (const std::optional<Item> item = parseItem(rawLine)) {
            append(*item);
        } else {
            append(m_paragraphLines, line);
        }
    }

    QList<ChatBlock> finish()
    {
        flush();
        return m_blocks;
    }

private:
    void append(QStringList &pending, const QString &line)
    {
        // The first line of a kind ends whatever else was pending; later lines find their own list
        // filled and just join it. This keeps the kinds apart and the blocks in the order of the
        // text.
        if (pending.isEmpty())
            flush();
        pending << line;
    }

    void append(const Item &item)
    {
        if (!m_list)
            flush();
        if (!m_list)
            m_list = Bullets();
        m_list->items << item;
    }

    /// A pipe also stands in commands and sentences. A table has a line under its header, or a pipe before each line.
    bool isInTable(const QString &line, const QString &nextLine) const
    {
        if (!SpeechSanitizer::isTableLine(line))
            return false;
        return !m_tableLines.isEmpty() || line.startsWith(u'|') || isTableSeparator(nextLine);
    }

    void flush()
    {
        // Exchanging empties each member as its block is made, so a second flush in a row adds
        // nothing.
        if (!m_paragraphLines.isEmpty())
            emitProse(FormattedChatBody::paragraphOf(std::exchange(m_paragraphLines, {})));
        if (m_list)
            m_blocks << *std::exchange(m_list, std::nullopt);
        if (!m_quoteLines.isEmpty())
            m_blocks << Quote{std::exchange(m_quoteLines, {})};
        if (!m_tableLines.isEmpty())
            emitTable(std::exchange(m_tableLines, {}));
        if (!m_code.lines.isEmpty())
            m_blocks << std::exchange(m_code, {});
    }

    void emitTable(const QStringList &lines)
    {
        if (const std::optional<Table> table = parseTable(lines)) {
            m_blocks << *table;
            return;
        }
        for (const QString &line : lines)
            emitProse(line);
    }

    // Prose is the lead only as the very first block: below an opening heading it is a paragraph.
    void emitProse(const QString &text) { m_blocks << (m_blocks.isEmpty() ? ChatBlock(Lead{text}) : Paragraph{text}); }

    QList<ChatBlock> m_blocks;
    QStringList m_paragraphLines;
    std::optional<Bullets> m_list;
    QStringList m_quoteLines;
    QStringList m_tableLines;
    Code m_code;
    bool m_isInCode = false;
};

} // namespace

QString FormattedChatBody::paragraphOf(const QStringList &lines)
{
    constexpr qsizetype fullLine = 60;
    QString text;
    qsizetype previous = 0;
    for (const QString &line : lines) {
        // The length of the line before decides: after 20 characters the break stays, after 60 or
        // more the lines are joined by a space.
        if (!text.isEmpty())
            text += previous < fullLine ? QChar(QChar::LineSeparator) : QChar(u' ');
        text += line;
        previous = line.size();
    }
    return text;
}

QList<ChatBlock> FormattedChatBody::parse(const QString &text)
{
    Parser parser;
    const QStringList lines = text.split(u'\n');
    // Past the end, `value` gives an empty string, so the last line is never taken for a section
    // header.
    for (qsizetype index = 0; index < lines.size(); ++index)
        parser.read(lines[index], lines.value(index + 1).trimmed());
    const QList<ChatBlock> blocks = parser.finish();
    return blocks.isEmpty() ? QList<ChatBlock>{Lead{}} : blocks;
}
