#pragma once

#include <QObject>
#include <QPointer>
#include <QRegion>

class PopoverArea;
class QQuickWindow;

/// The popovers, menus and help tips that a window shows. They may lie beside the island, so the window's shape needs
/// their places.
class OpenPopovers : public QObject
{
    Q_OBJECT

public:
    /// The one object of that window, which ends with it.
    static OpenPopovers &of(QQuickWindow &window);

    /// Where popovers take clicks, in the window's coordinates. Help tips take none.
    const QRegion &inputRegion() const { return m_inputRegion; }
    /// Where popovers are drawn.
    const QRegion &visibleRegion() const { return m_visibleRegion; }

    /// Closes all, for events that the window can't notice: a click into another program, the island's collapse.
    void dismissAll();

    void add(PopoverArea &area);

Q_SIGNALS:
    /// Sent before the frame that shows the change.
    void changed();

private:
    explicit OpenPopovers(QQuickWindow &window);
    void measure();

    QList<QPointer<PopoverArea>> m_areas;
    QRegion m_inputRegion;
    QRegion m_visibleRegion;
};
