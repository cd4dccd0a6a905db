#pragma once

#include "Island/Chat/ChatSection.h"

#include <QFont>
#include <QQuickTextDocument>
#include <QtQml/qqmlregistration.h>

/// Abilities that `Text` has and selectable text lacks, and the room that a text needs before it has a view.
class TextFitting : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    /// Puts room between the lines, until the view's text is set again.
    Q_INVOKABLE static void spaceLines(QQuickTextDocument *document, double spacing);
    /// Gives emoji the formats that they need (`ChatFormats::emojiIn`), until the view's text is set again.
    Q_INVOKABLE static void dressEmoji(QQuickTextDocument *document) { dressEmoji(*document->textDocument()); }
    static void dressEmoji(QTextDocument &document, int from = 0);
    /// Makes the view draw only the part of a long text that is in sight, which by itself it does only with a text that
    /// was set. True if that is new.
    Q_INVOKABLE static bool drawWhatIsInSight(QQuickTextDocument *document);
    /// The text that fits into so many lines, with a "…" if that is not all.
    Q_INVOKABLE static QString elided(const QString &text, const QFont &font, double width, int lineLimit);
    /// Equal columns, unless a word would not fit into one. They may then be wider than `width` together.
    Q_INVOKABLE static QList<double> columnWidths(const ChatSection &table, double width);
    /// The height of the `ChatTableRow`s that will show these rows.
    Q_INVOKABLE static double heightOfRows(const ChatSection &rows, const QList<double> &columnWidths);
};
