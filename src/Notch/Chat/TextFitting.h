#pragma once

#include "Island/Chat/ChatSection.h"

#include <QFont>
#include <QQuickTextDocument>
#include <QtQml/qqmlregistration.h>

/// What a `Text` can do and a selectable one can't, and the room that text needs before it has a view.
class TextFitting : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON

public:
    /// Setting the view's text undoes it.
    Q_INVOKABLE static void spaceLines(QQuickTextDocument *document, double spacing);
    /// See `ChatFormats::emojiIn`. Setting the view's text undoes it.
    Q_INVOKABLE static void dressEmoji(QQuickTextDocument *document) { dressEmoji(*document->textDocument()); }
    static void dressEmoji(QTextDocument &document, int from = 0);
    /// Of a long text that was pasted or came bit by bit, too, only what is in sight. The view does so by itself with a text
    /// that it was set to. True if it begins to now.
    Q_INVOKABLE static bool drawWhatIsInSight(QQuickTextDocument *document);
    /// What fits into so many lines, with a "…" if that is not all.
    Q_INVOKABLE static QString elided(const QString &text, const QFont &font, double width, int lineLimit);
    /// They share the width equally, unless a word would not fit into its column. Together they may then be wider.
    Q_INVOKABLE static QList<double> columnWidths(const ChatSection &table, double width);
    /// As their `ChatTableRow`s will be, each with its rule.
    Q_INVOKABLE static double heightOfRows(const ChatSection &rows, const QList<double> &columnWidths);
};
