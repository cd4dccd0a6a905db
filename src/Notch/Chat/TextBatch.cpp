#include "Notch/Chat/TextBatch.h"

#include "Notch/Chat/TextFitting.h"
#include "Platform/Platform.h"

#include <QQuickItem>
#include <QTextDocument>

bool TextBatch::isNeeded(const QDateTime &messageTime)
{
    return messageTime > Platform::current().clock->now().addSecs(-1);
}

qsizetype TextBatch::end(const QString &text, qsizetype start)
{
    // characters; the first batch is shorter, as a new bubble is laid out too
    const qsizetype longest = start == 0 ? 1000 : 2000;
    const qsizetype end = text.indexOf(u'\n', start + longest);
    return end < 0 ? text.size() : end;
}

/// Draws only the part of a long text that is in sight, or each piece of a long answer would hold up the window.
/// Shorter texts are drawn whole, as Qt 6.4 may draw lines above a selection twice otherwise.
static void drawWhatIsInSight(QQuickTextDocument *view)
{
    if (!TextFitting::drawWhatIsInSight(view))
        return;
    const auto *item = qobject_cast<QQuickItem *>(view->parent());
    // Makes the window the limit of what is in sight, not the list that clips: Qt 6.4 may leave out the line at that
    // limit.
    for (QQuickItem *area = item->viewportItem(); area && area->flags().testFlag(QQuickItem::ItemIsViewport);
         area = item->viewportItem())
        area->setFlag(QQuickItem::ItemIsViewport, false);
}

QTextDocument *TextBatch::documentIn(QQuickTextDocument &view)
{
    QTextDocument *document = view.textDocument();
    if (qobject_cast<QQuickItem *>(view.parent()))
        QObject::connect(document, &QTextDocument::contentsChanged, &view, [&view] { drawWhatIsInSight(&view); });
    document->setUndoRedoEnabled(false);
    return document;
}
