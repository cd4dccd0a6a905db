/*
 * Turns the blocks of a parsed reply into the sections that views draw. `of` sends the blocks in
 * order through one `SectionBuilder`, which keeps its sections between the visits: text, lists,
 * quotes and code add lines to the last section, while a table becomes a section of its own.
 * `parts` then cuts a table into groups of rows.
 */
#include "Island/Chat/ChatSection.h"

using namespace Qt::StringLiterals;
using enum ChatLine::Style;

namespace {

/// With more columns, each would be too narrow for a letter. The last cell takes the rest of its row.
constexpr qsizetype mostColumns = 16;

QList<ChatLine> cellsOf(const QList<MarkedText> &texts, ChatLine::Style style)
{
    QList<ChatLine> cells;
    for (const MarkedText &text : texts) {
        // With 18 texts, the 16th cell ends up as "p | q | r", made of the 16th, 17th and 18th.
        if (cells.size() < mostColumns)
            cells << ChatLine{style, text};
        else
            cells.last().text.text += " | "_L1 + text.text;
    }
    return cells;
}

struct SectionBuilder
{
    QList<ChatSection> sections;

    void operator()(const ChatBlocks::Lead &lead) { add({Lead, lead.text}); }
    void operator()(const ChatBlocks::Heading &heading) { add({Heading, heading.text}); }
    void operator()(const ChatBlocks::Paragraph &paragraph) { add({Paragraph, paragraph.text}); }

    void operator()(const ChatBlocks::Bullets &list)
    {
        // Known before the first item is added, since all items carry it: markers "9." and "10."
        // give 3 to both.
        qsizetype longestMarker = 0;
        for (const ChatBlocks::Item &item : list.items)
            longestMarker = std::max(longestMarker, item.marker.size());
        for (qsizetype position = 0; position < list.items.size(); ++position) {
            const auto &[text, marker, level] = list.items[position];
            add({position == 0 ? FirstItem : Item, text, marker, longestMarker, level});
        }
    }

    void operator()(const ChatBlocks::Quote &quote)
    {
        // A quote borrows the list's styles, with ">" as the marker of its lines and 1 as the
        // longest marker.
        for (qsizetype position = 0; position < quote.lines.size(); ++position)
            add({position == 0 ? FirstItem : Item, quote.lines[position], u">"_s, 1});
    }

    void operator()(const ChatBlocks::Code &code)
    {
        for (qsizetype position = 0; position < code.lines.size(); ++position)
            add({.style = position == 0 ? FirstCodeLine : CodeLine,
                 .text = code.lines[position],
                 .language = position == 0 ? code.language : QString()});
    }

    void operator()(const ChatBlocks::Table &table)
    {
        ChatSection section{.id = int(sections.size()), .tableRows = {cellsOf(table.headers, HeaderCell)}};
        for (const QList<MarkedText> &row : table.rows)
            section.tableRows << cellsOf(row, Cell);
        // The widest row counts, not the header: a header of 2 cells above a row of 3 gives 3.
        // `add` takes a count above 0 as the sign of a table.
        for (const QList<ChatLine> &row : std::as_const(section.tableRows))
            section.colCount = std::max(section.colCount, int(row.size()));
        sections << section;
    }

    void add(ChatLine line)
    {
        // Text after a table needs a new section. It is opened here and not by the table, so two
        // tables in a row have no empty section between them.
        if (sections.isEmpty() || sections.constLast().colCount > 0)
            sections << ChatSection{.id = int(sections.size())};
        QList<ChatLine> &lines = sections.last().lines;
        // Also true for the first line of a code block that directly follows another one. Code in
        // an earlier section doesn't count.
        line.isBelowCode = line.style != CodeLine && !lines.isEmpty() && lines.constLast().isCode();
        lines << line;
    }
};

} // namespace

QList<ChatSection> ChatSection::of(const QList<ChatBlock> &blocks)
{
    SectionBuilder builder;
    for (const ChatBlock &block : blocks)
        std::visit(builder, block);
    return builder.sections;
}

QList<ChatSection> ChatSection::parts(int rowsEach) const
{
    // Five rows, two at a time, give parts of 2, 2 and 1, with the header in the first part only.
    // `rowsEach` must be above 0, or the loop would not end.
    QList<ChatSection> parts;
    for (int first = 0; first < rowCount(); first += rowsEach)
        parts << ChatSection{.id = int(parts.size()), .tableRows = tableRows.mid(first, rowsEach)};
    return parts;
}

#include "moc_ChatSection.cpp"
