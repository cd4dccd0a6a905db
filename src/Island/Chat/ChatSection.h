#pragma once

#include "Language/Markdown/ChatBlock.h"
#include "Platform/Field.h"

/// A text that begins on a line of its own and has one style: a paragraph, a list item, a table's cell.
struct ChatLine
{
    enum class Style { Lead, Heading, Paragraph, FirstItem, Item, FirstCodeLine, CodeLine, HeaderCell, Cell };

    Style style;
    MarkedText text;
    QString marker;
    qsizetype longestMarker = 0; ///< in characters, within the same list
    int level = 0; ///< above 0 in a list within a list
    QString language = {}; ///< set on the first line of code
    bool isBelowCode = false;

    bool isCode() const { return style == Style::FirstCodeLine || style == Style::CodeLine; }

    bool operator==(const ChatLine &) const = default;
};

/// What one view draws of a reply: a table, or all text between two tables, which can then be selected as a whole.
struct ChatSection
{
    Q_GADGET
    Q_PROPERTY(int rowCount READ rowCount CONSTANT)
    Q_PROPERTY(int cellCount READ cellCount CONSTANT)

public:
    int id = 0; ///< the section's position in the reply
    QList<ChatLine> lines;
    QList<QList<ChatLine>> tableRows; ///< the header first
    FIELD(int, colCount) ///< 0 unless it is a table

    bool operator==(const ChatSection &) const = default;

    static QList<ChatSection> of(const QList<ChatBlock> &blocks);

    int rowCount() const { return int(tableRows.size()); }
    /// The rows of this table, `rowsEach` at a time.
    QList<ChatSection> parts(int rowsEach) const;
    /// The number of cells in the first row.
    int cellCount() const { return int(tableRows.value(0).size()); }
    Q_INVOKABLE ChatSection cell(int column) const { return {.lines = tableRows.value(0).mid(column, 1)}; }
};
