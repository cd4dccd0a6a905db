#pragma once

#include "Dictation/OverlayPolicy.h"

#include <QColor>
#include <QFont>
#include <QRasterWindow>
#include <QTimer>

#include <functional>

/// The dictation's overlay: one row on a dark bulge, in a window that takes neither keys nor clicks.
///
/// It is painted by hand. A window of Qt Quick would hold the main thread while it sets up OpenGL, and for each frame,
/// just when the key's release and the text are waited for.
class DictationBulgeView : public QRasterWindow
{
public:
    struct Row
    {
        QString displayLine;
        OverlayPolicy::Pip pip = OverlayPolicy::Pip::Idle;
        bool isWorking = false;
        bool notchExpanded = false;

        bool operator==(const Row &) const = default;
    };

    DictationBulgeView();

    void setRow(const Row &row);
    /// The text as it is drawn: two lines at most.
    const QStringList &lines() const { return m_lines; }

    /// The pointer has come to it. Heard only where the desktop takes each click on a window for that window's.
    std::function<void()> onPointedAt;

private:
    bool event(QEvent *) override;
    void paintEvent(QPaintEvent *) override;
    void paintPip(QPainter &painter, QPointF centre) const;
    void paintSpinner(QPainter &painter, QPointF centre) const;
    void paintCloseControl(QPainter &painter, QPointF centre) const;
    void layOut();
    void followWork();
    void followIsland();
    QRectF bulge() const;

    Row m_row;
    QFont m_font;
    QColor m_faintInk;
    QStringList m_lines;
    QTimer m_spinner;
    int m_leadingSpoke = 0;
    bool m_showsTransparency = true;
};
