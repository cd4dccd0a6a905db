#pragma once

#include "Dictation/OverlayPolicy.h"

#include <QColor>
#include <QFont>
#include <QRasterWindow>
#include <QTimer>

#include <functional>

/// The dictation's overlay: one row on a dark bulge, in a window that takes neither keys nor clicks. Painted by hand: a
/// window of Qt Quick would hold up the main thread while it sets up OpenGL and at each frame, just when the user waits
/// for the text.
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
    /// The lines of text that are drawn, two at most.
    const QStringList &lines() const { return m_lines; }

    /// The pointer has come to the window. Called only on desktops where clicks can't go through it.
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
