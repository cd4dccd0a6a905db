/*
 * Adjusts the documents of live views and measures texts that have no view yet. Spacing, emoji and
 * drawing change a document or its item in place; eliding, column widths and row heights work from
 * strings and fonts alone. The two table functions share one cell font and padding, so the widths
 * from the first can be handed to the second, which counts the lines that wrap in them.
 */
#include "Notch/Chat/TextFitting.h"

#include "Notch/Chat/ChatFormats.h"

#include <QFontMetricsF>
#include <QQuickItem>
#include <QTextBlock>
#include <QTextCursor>
#include <QTextLayout>

#include <cmath>
#include <numeric>

// Breaks the text into lines of this width and stops at `mostLines`, so a caller with a limit need
// not lay out a long text to its end.
static void wrap(QTextLayout &layout, double width, int mostLines = std::numeric_limits<int>::max())
{
    QTextOption option;
    option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    layout.setTextOption(option);
    layout.beginLayout();
    while (layout.lineCount() < mostLines) {
        QTextLine line = layout.createLine();
        if (!line.isValid())
            break;
        line.setLineWidth(width);
    }
    layout.endLayout();
}

void TextFitting::spaceLines(QQuickTextDocument *document, double spacing)
{
    QTextCursor cursor(document->textDocument());
    // The cursor stands in the first block, which speaks for all, since the merge below gives
    // every block the same spacing. Leaving here spares an edit.
    if (cursor.blockFormat().lineHeight() == spacing)
        return;
    QTextBlockFormat format;
    format.setLineHeight(spacing, QTextBlockFormat::LineDistanceHeight);
    cursor.select(QTextCursor::Document);
    cursor.mergeBlockFormat(format);
}

void TextFitting::dressEmoji(QTextDocument &document, int from)
{
    QTextCursor cursor(&document);
    // One edit for all emoji: each edit is reported as a change of the view's text, even if it changes nothing.
    bool isEditing = false;
    // Starts with the whole block that holds `from`, so emoji before it in that block come up
    // again; they have their format already and are skipped.
    for (QTextBlock block = document.findBlock(from); block.isValid(); block = block.next()) {
        for (const auto &[start, length] : ChatFormats::emojiIn(block.text())) {
            cursor.setPosition(block.position() + int(start));
            // The cursor has to end behind the emoji, as `charFormat` gives the format of the
            // character before the position.
            cursor.setPosition(block.position() + int(start + length), QTextCursor::KeepAnchor);
            const QTextCharFormat present = cursor.charFormat(), wanted = ChatFormats::emoji(present);
            if (present == wanted)
                continue;
            if (!std::exchange(isEditing, true))
                cursor.beginEditBlock();
            cursor.setCharFormat(wanted);
        }
    }
    if (isEditing)
        cursor.endEditBlock();
}

bool TextFitting::drawWhatIsInSight(QQuickTextDocument *document)
{
    constexpr int longText = 10'000;
    auto *view = qobject_cast<QQuickItem *>(document->parent());
    // A view that already has the flag gives false, so a caller does its further setup once.
    if (document->textDocument()->characterCount() <= longText
        || view->flags().testFlag(QQuickItem::ItemObservesViewport))
        return false;
    view->setFlag(QQuickItem::ItemObservesViewport);
    return true;
}

QString TextFitting::elided(const QString &text, const QFont &font, double width, int lineLimit)
{
    // QTextLayout breaks at a line separator, not at a newline. One character replaces one, so
    // positions in the layout are valid in `text` too.
    QTextLayout layout(QString(text).replace(u'\n', QChar::LineSeparator), font);
    // One line more than allowed is enough to tell that the text is too long.
    wrap(layout, width, lineLimit + 1);
    if (layout.lineCount() <= lineLimit)
        return text;

    // `lineLimit` has to be at least 1 here. The last allowed line gets its "…" even if it has
    // room left, since more text follows; it is shortened further only if it is then too wide.
    const QTextLine last = layout.lineAt(lineLimit - 1);
    const QString ending = text.mid(last.textStart(), last.textLength()).trimmed() + u'…';
    return text.left(last.textStart()) + QFontMetricsF(font).elidedText(ending, Qt::ElideRight, width - 2);
}

static QFont cellFont()
{
    QFont font = ChatFormats::text(ChatLine::Style::Cell).font();
    font.setHintingPreference(QFont::PreferNoHinting);
    return font;
}

constexpr double cellPadding = 10;

QList<double> TextFitting::columnWidths(const ChatSection &table, double width)
{
    constexpr qsizetype longestUnbroken = 28;
    const int columns = std::max(1, table.colCount);
    // Widths are estimated by the digit 0 times the number of letters, so no cell is laid out
    // here.
    const double letter = QFontMetricsF(cellFont()).horizontalAdvance(u'0');
    QList<double> needed(columns, cellPadding), wanted = needed;
    for (const QList<ChatLine> &row : table.tableRows) {
        for (qsizetype column = 0; column < row.size(); ++column) {
            const QString &text = row[column].text.text;
            qsizetype longestWord = 0;
            for (qsizetype start = 0, end = 0; start < text.size(); start = end + 1) {
                end = std::find_if(text.cbegin() + start, text.cend(), [](QChar c) { return c.isSpace(); })
                    - text.cbegin();
                longestWord = std::max(longestWord, end - start);
            }
            const auto widthOf = [letter](qsizetype letters) {
                return std::ceil(letter * double(letters)) + cellPadding + 1;
            };
            // With a letter of 7, a word of 10 letters needs 70 + 11 = 81. Words count as 28
            // letters at most, whole texts as 84, so one huge cell can't claim all the room.
            needed[column] = std::max(needed[column], widthOf(std::min(longestWord, longestUnbroken)));
            wanted[column] = std::max(wanted[column], widthOf(std::min(text.size(), 3 * longestUnbroken)));
        }
    }
    const double equal = std::floor(width / columns);
    if (std::ranges::all_of(needed, [equal](double least) { return least <= equal; }))
        return QList<double>(columns, equal);

    const double room = width - std::accumulate(needed.cbegin(), needed.cend(), 0.0);
    // `width - room` is the sum of what is needed, so this is what the columns want beyond that.
    // It is never negative, as a text is at least as long as its longest word.
    const double wish = std::accumulate(wanted.cbegin(), wanted.cend(), 0.0) - (width - room);
    if (room <= 0) { // The table scrolls sideways anyway, so the columns get wide enough to keep cells short.
        for (qsizetype column = 0; column < columns; ++column)
            needed[column] = std::max(needed[column], std::ceil(wanted[column] / 3) + 3 * letter);
        return needed;
    }
    QList<double> widths;
    // Shares the room by what each column still wants. For a width of 300, needs of 60 and 160 and
    // wants of 100 and 320, room is 80 and wish 200, which gives 76 and 224. Without a wish the
    // room is split equally. Rounding down keeps the sum within `width`.
    for (qsizetype column = 0; column < columns; ++column)
        widths << std::floor(needed[column]
                             + room * (wish > 0 ? (wanted[column] - needed[column]) / wish : 1.0 / columns));
    return widths;
}

double TextFitting::heightOfRows(const ChatSection &rows, const QList<double> &columnWidths)
{
    constexpr double paddingAndRule = 5;
    constexpr double headerSurplus = 2;
    const QFont font = cellFont();
    const QFontMetricsF metrics(font);
    const double lineHeight = std::ceil(metrics.lineSpacing()) + ChatFormats::lineSpacing;
    const double letter = metrics.horizontalAdvance(u'0');

    double height = 0;
    for (const QList<ChatLine> &cells : rows.tableRows) {
        int lines = 1;
        for (qsizetype column = 0; column < cells.size(); ++column) {
            const QString &text = cells[column].text.text;
            // A cell without a width gets 0 from `value`, so its text width is negative and it
            // counts as one line.
            const double textWidth = columnWidths.value(column) - cellPadding;
            // Spares the layout of short texts: with a letter of 7 and a width of 90, up to 12
            // characters count as one line. A line separator breaks the line at any length, so
            // such a text is always laid out.
            const bool fits = double(text.size()) < textWidth / letter && !text.contains(QChar::LineSeparator);
            if (fits || textWidth <= 0)
                continue;
            QTextLayout layout(text, font);
            wrap(layout, textWidth);
            lines = std::max(lines, layout.lineCount());
        }
        // The cell with the most lines sets the height: 2 lines of 20 give 45, or 47 in a header
        // row. The first cell tells which it is, so a row must not be empty.
        height += lines * lineHeight + paddingAndRule;
        if (cells.constFirst().style == ChatLine::Style::HeaderCell)
            height += headerSurplus;
    }
    return height;
}

#include "moc_TextFitting.cpp"
