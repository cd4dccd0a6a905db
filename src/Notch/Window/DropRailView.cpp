/*
 * Accepts drags that carry local files while the rail is armed, and reports their paths when they
 * are dropped.
 */
#include "Notch/Window/DropRailView.h"

#include "Island/Panel/NotchDropRailController.h"
#include "Platform/Log.h"

#include <QMimeData>

using namespace Qt::StringLiterals;

QStringList DropRailView::filePaths(const QMimeData &drag)
{
    QStringList paths;
    for (const QUrl &url : drag.urls()) {
        // Web addresses and other remote URLs are skipped, so a drag with nothing else counts as
        // empty.
        if (url.isLocalFile())
            paths << url.toLocalFile();
    }
    paths.removeDuplicates();
    return paths;
}

void DropRailView::dragEnterEvent(QDragEnterEvent *event)
{
    event->setDropAction(Qt::CopyAction);
    event->setAccepted(NotchDropRailController::shared().isArmed() && !filePaths(*event->mimeData()).isEmpty());
    if (event->isAccepted())
        Q_EMIT targeted(true);
}

void DropRailView::dragLeaveEvent(QDragLeaveEvent *)
{
    Q_EMIT targeted(false);
}

void DropRailView::dropEvent(QDropEvent *event)
{
    // Qt sends no leave event after a drop, so the highlight has to end here, also for a drop
    // without files.
    Q_EMIT targeted(false);
    const QStringList paths = filePaths(*event->mimeData());
    event->setDropAction(Qt::CopyAction);
    event->setAccepted(!paths.isEmpty());
    if (paths.isEmpty())
        return;
    log(u"[DropRail] performDragOperation %1 path(s)"_s.arg(paths.size()));
    Q_EMIT pathsDropped(paths);
}

#include "moc_DropRailView.cpp"
