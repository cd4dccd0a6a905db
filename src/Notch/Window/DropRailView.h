#pragma once

#include <QQuickItem>

class QMimeData;

/// Takes dropped files while the rail is armed. It draws nothing.
class DropRailView : public QQuickItem
{
    Q_OBJECT

public:
    DropRailView() { setFlag(ItemAcceptsDrops); }

    /// Each once, in the order of the drag.
    static QStringList filePaths(const QMimeData &drag);

Q_SIGNALS:
    void targeted(bool isTargeted);
    void pathsDropped(const QStringList &paths);

protected:
    void dragEnterEvent(QDragEnterEvent *event) override;
    void dragLeaveEvent(QDragLeaveEvent *event) override;
    void dropEvent(QDropEvent *event) override;
};
