#include "Notch/Chat/TextFitting.h"

#include "Notch/Chat/ChatFormats.h"

#include <QFontMetricsF>
#include <QTextBlock>
#include <QTextCursor>
#include <QTextLayout>

#include <cmath>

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
    if (cursor.blockFormat().lineHeight() == spacing)
        return;
    QTextBlockFormat format;
    format.setLineHeight(spacing, QTextBlockFormat::LineDistanceHeight);
    cursor.select(QTextCursor::Document);
    cursor.mergeBlockFormat(format);
}

QString TextFitting::elided(const QString &text, const QFont &font, double width, int lineLimit)
{
    QTextLayout layout(QString(text).replace(u'\n', QChar::LineSeparator), font);
    wrap(layout, width, lineLimit + 1);
    if (layout.lineCount() <= lineLimit)
        return text;

    const QTextLine last = layout.lineAt(lineLimit - 1);
    const QString ending = text.mid(last.textStart(), last.textLength()).trimmed() + u'…';
    return text.left(last.textStart()) + QFontMetricsF(font).elidedText(ending, Qt::ElideRight, width - 2);
}

double TextFitting::heightOfRows(const ChatSection &rows, double textWidth)
{
    constexpr double paddingAndRule = 5;
    constexpr double headerSurplus = 2;
    QFont font = ChatFormats::text(ChatLine::Style::Cell).font();
    font.setHintingPreference(QFont::PreferNoHinting);
    const QFontMetricsF metrics(font);
    const double lineHeight = std::ceil(metrics.lineSpacing()) + ChatFormats::lineSpacing;
    const double lettersPerLine = textWidth / metrics.horizontalAdvance(u'0');

    double height = 0;
    for (const QList<ChatLine> &cells : rows.tableRows) {
        int lines = 1;
        for (const ChatLine &cell : cells) {
            if (double(cell.text.size()) < lettersPerLine || textWidth <= 0)
                continue;
            QTextLayout layout(cell.text, font);
            wrap(layout, textWidth);
            lines = std::max(lines, layout.lineCount());
        }
        height += lines * lineHeight + paddingAndRule;
        if (cells.constFirst().style == ChatLine::Style::HeaderCell)
            height += headerSurplus;
    }
    return height;
}

#include "moc_TextFitting.cpp"
