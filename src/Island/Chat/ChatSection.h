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
    qsizetype longestMarker = 0; ///< in its list, in characters
    int level = 0; ///< of an item in a list within a list
    QString language = {}; ///< of the code that begins here
    bool isBelowCode = false;

    bool isCode() const { return style == Style::FirstCodeLine || style == Style::CodeLine; }

    bool operator==(const ChatLine &) const = default;
};

/// What one view draws of a reply: a table, or all the text between two tables, which can then be selected as one.
struct ChatSection
{
    Q_GADGET
    Q_PROPERTY(int rowCount READ rowCount CONSTANT)
    Q_PROPERTY(int cellCount READ cellCount CONSTANT)

public:
    int id = 0; ///< its position
    QList<ChatLine> lines;
    QList<QList<ChatLine>> tableRows; ///< the header first
    FIELD(int, colCount) ///< 0 unless it is a table

    bool operator==(const ChatSection &) const = default;

    static QList<ChatSection> of(const QList<ChatBlock> &blocks);

    int rowCount() const { return int(tableRows.size()); }
    /// A table, or a part of one, cut into parts of so many rows.
    QList<ChatSection> parts(int rowsEach) const;
    /// Of the first row.
    int cellCount() const { return int(tableRows.value(0).size()); }
    Q_INVOKABLE ChatSection cell(int column) const { return {.lines = tableRows.value(0).mid(column, 1)}; }
};
