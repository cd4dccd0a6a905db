#pragma once

#include <QQuickItem>

class QMimeData;

/// Takes dropped files while the rail is armed. It draws nothing, and no window has one: only `filePaths` is in use.
class DropRailView : public QQuickItem
{
    Q_OBJECT

public:
    DropRailView() { setFlag(ItemAcceptsDrops); }

    /// The files of a drag, each once, in its order.
    static QStringList filePaths(const QMimeData &drag);

Q_SIGNALS:
    void targeted(bool isTargeted);
    void pathsDropped(const QStringList &paths);

protected:
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dragLeaveEvent(QDragLeaveEvent *event) override;
    void dropEvent(QDropEvent *event) override;
};
