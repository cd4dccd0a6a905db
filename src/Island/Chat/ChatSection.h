#pragma once

#include "Island/Chat/ChatBlock.h"
#include "Platform/Field.h"

/// A text that begins on a line of its own and has one style: a paragraph, a list item, a table's cell.
struct ChatLine
{
    enum class Style { Lead, Heading, Paragraph, FirstItem, Item, HeaderCell, Cell };

    Style style;
    QString text;
    QString marker;
    qsizetype longestMarker = 0; ///< in its list, in characters

    bool operator==(const ChatLine &) const = default;
};

/// What one view draws of a reply: a table, or all the text between two tables, which can then be selected as one.
struct ChatSection
{
    Q_GADGET
    Q_PROPERTY(int lineCount READ lineCount CONSTANT)

public:
    int id = 0; ///< its position
    QList<ChatLine> lines;
    QList<QList<ChatLine>> tableRows; ///< the header first
    FIELD(int, colCount) ///< 0 unless it is a table

    bool operator==(const ChatSection &) const = default;

    static QList<ChatSection> of(const QList<ChatBlock> &blocks);

    int lineCount() const { return int(lines.size()); }
    /// Of a table; the lines of each are its cells.
    QList<ChatSection> rows() const;
    /// Of such a row.
    Q_INVOKABLE ChatSection cell(int column) const { return {.lines = lines.mid(column, 1)}; }
};
