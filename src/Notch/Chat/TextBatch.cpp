#include "Notch/Chat/TextBatch.h"

#include "Platform/Platform.h"

#include <QQuickItem>
#include <QTextDocument>

bool TextBatch::isNeeded(const QDateTime &messageTime)
{
    return messageTime > Platform::current().clock->now().addSecs(-1);
}

qsizetype TextBatch::end(const QString &text, qsizetype start)
{
    const qsizetype longest = start == 0 ? 1000 : 2000; // characters; the first come with a new bubble
    const qsizetype end = text.indexOf(u'\n', start + longest);
    return end < 0 ? text.size() : end;
}

QTextDocument *TextBatch::documentIn(const QQuickTextDocument &view)
{
    if (const auto item = qobject_cast<QQuickItem *>(view.parent())) {
        item->setFlag(QQuickItem::ItemObservesViewport);
        // Qt 6.4 may leave out the line at the edge of what is in sight: let that be the window, not the list that clips.
        for (QQuickItem *area = item->viewportItem(); area && area->flags().testFlag(QQuickItem::ItemIsViewport);
             area = item->viewportItem())
            area->setFlag(QQuickItem::ItemIsViewport, false);
    }
    view.textDocument()->setUndoRedoEnabled(false);
    return view.textDocument();
}
