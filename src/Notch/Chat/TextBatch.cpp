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
    const qsizetype longest = start == 0 ? 1000 : 2000; // characters; the first come with a new bubble
    const qsizetype end = text.indexOf(u'\n', start + longest);
    return end < 0 ? text.size() : end;
}

/// Else each piece of a long answer would hold up the window. In any text that is drawn so, Qt 6.4 may draw lines above
/// a selection twice.
static void drawWhatIsInSight(QQuickTextDocument *view)
{
    if (!TextFitting::drawWhatIsInSight(view))
        return;
    const auto *item = qobject_cast<QQuickItem *>(view->parent());
    // Qt 6.4 may leave out the line at the edge of what is in sight: let that be the window, not the list that clips.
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
