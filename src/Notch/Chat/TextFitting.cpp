#include "Notch/Chat/TextFitting.h"

#include <QFontMetricsF>
#include <QTextBlock>
#include <QTextCursor>
#include <QTextLayout>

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
    QTextOption option;
    option.setWrapMode(QTextOption::WrapAtWordBoundaryOrAnywhere);
    QTextLayout layout(QString(text).replace(u'\n', QChar::LineSeparator), font);
    layout.setTextOption(option);
    layout.beginLayout();
    while (layout.lineCount() <= lineLimit) {
        QTextLine line = layout.createLine();
        if (!line.isValid())
            break;
        line.setLineWidth(width);
    }
    layout.endLayout();
    if (layout.lineCount() <= lineLimit)
        return text;

    const QTextLine last = layout.lineAt(lineLimit - 1);
    const QString ending = text.mid(last.textStart(), last.textLength()).trimmed() + u'…';
    return text.left(last.textStart()) + QFontMetricsF(font).elidedText(ending, Qt::ElideRight, width - 2);
}

#include "moc_TextFitting.cpp"
