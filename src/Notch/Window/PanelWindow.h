#pragma once

#include "Island/NotchMetrics.h"
#include "Notch/Window/OverlayView.h"

#include <memory>

class PanelFrameDriver;
class QQmlEngine;

/// The transparent window at the top of the screen. It stands still; the panel is an item that moves inside it.
class PanelWindow : public OverlayView
{
    Q_OBJECT

public:
    PanelWindow(QQmlEngine &engine, PanelFrameDriver &driver, const Screens &screens);
    ~PanelWindow() override;

    /// Takes the place and the notch of the preferred screen.
    void fitScreen();
    Q_SIGNAL void screenFitted();
    /// Cuts the window to the part of the screen's room that is given in its present coordinates; these begin at the new
    /// corner then. False if it has that place already.
    bool coverOnly(const QRect &part);
    bool coverAll();

    /// Draws the open island once unseen. Making its cards, glyphs and shaders takes longer than a whole opening.
    void warmUp();

    const NotchMetrics &notch() const { return m_notch; }
    /// These are in the window's coordinates.
    QRectF panelRect() const;
    QRectF collapsedHitRect() const;
    QPoint fromDesktop(QPointF point) const;

    /// The pointer is inside the input shape.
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
    QRect m_room; ///< for the island and all beside it
    QRect m_place; ///< `geometry()` may go back to an old one while the desktop's notices come in
    bool m_hasPointer = false;
    QPointF m_pointer; ///< on the desktop, where it last was in the window
    std::unique_ptr<QQuickItem> m_view;
};
