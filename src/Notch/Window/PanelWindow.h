#pragma once

#include "Island/NotchMetrics.h"
#include "Notch/Window/OverlayView.h"

#include <memory>

class PanelFrameDriver;
class QQmlEngine;

/// The transparent window at the top of the screen. It stands still, and the panel is an item that moves inside it.
class PanelWindow : public OverlayView
{
    Q_OBJECT

public:
    PanelWindow(QQmlEngine &engine, PanelFrameDriver &driver, const Screens &screens);
    ~PanelWindow() override;

    /// Moves to the preferred screen, and takes over its notch.
    void fitScreen();
    Q_SIGNAL void screenFitted();
    /// Makes the window cover only this part of the screen, given in its present coordinates, which begin at the new
    /// corner afterwards. False if it has that place already.
    bool coverOnly(const QRect &part);
    bool coverAll();

    /// Draws the open island once, unseen: making its cards, glyphs and shaders takes longer than a whole opening.
    void warmUp();

    const NotchMetrics &notch() const { return m_notch; }
    /// The next three are in the window's coordinates.
    QRectF panelRect() const;
    QRectF collapsedHitRect() const;
    /// The collapsed island is only a thin strip above other programs' windows.
    bool isStrip() const;
    QPoint fromDesktop(QPointF point) const;

    /// Whether the pointer is inside the input shape.
    bool hasPointer() const { return m_hasPointer; }

private:
    bool event(QEvent *event) override;
    void keyPressEvent(QKeyEvent *event) override;
    void exposeEvent(QExposeEvent *event) override;
    QVariantMap notchProperties() const;
    void placeView();
    bool cover(const QRect &place);

    PanelFrameDriver &m_driver;
    const Screens &m_screens;
    NotchMetrics m_notch{};
    QRect m_room; ///< the area for the island and all that lies beside it
    QRect m_place; ///< the wanted place: `geometry()` may return to an old one while the desktop's events come in
    bool m_hasPointer = false;
    QPointF m_pointer; ///< where the pointer last was in the window, in the desktop's coordinates
    std::unique_ptr<QQuickItem> m_view;
};
