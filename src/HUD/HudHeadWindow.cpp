/*
 * Keeps a window centred on the head's frame and passes the controller's state on to the view.
 * place decides size and position and stores the size in m_room; follow then computes the head's
 * rectangle from m_room, and sets the outline and the visibility. So place has to run before
 * follow whenever the head's size changes.
 */
#include "HUD/HudHeadWindow.h"

#include "App/Companion/Hud/CompanionHudController.h"
#include "HUD/HudHeadChrome.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;
using Hud = CompanionHudController;

/// Room for the largest head with a help tip above or below it.
constexpr QSize roomForHelp(400, 280);

HudHeadWindow::HudHeadWindow(CompanionHudController &hud, QQmlEngine &engine) : HudWindow(hud)
{
    place();
    load(engine, u"HudHeadView.qml"_s);
    connect(&hud, &Hud::headFrameChanged, this, &HudHeadWindow::place);
    connect(&hud, &Hud::headSizeChanged, this, &HudHeadWindow::place);
    // Qt calls slots in the order of their connection, so on headSizeChanged place has already
    // renewed m_room when follow reads it.
    for (const auto changed : {&Hud::headSizeChanged, &Hud::ignoresMouseChanged, &Hud::isHeadVisibleChanged})
        connect(&hud, changed, this, &HudHeadWindow::follow);
    follow();
}

void HudHeadWindow::place()
{
    const QPoint centre = Platform::current().screens->toQt(m_hud.headFrame()).center().toPoint();
    const int head = qRound(m_hud.headSize() + 2 * HudHeadChrome::margin());
    // With room for help the size is constant and the window only moves; otherwise a head of 64
    // makes it 64 + 2 * 16 = 96 wide.
    m_room = letsClicksThrough() ? roomForHelp : QSize(head, head);
    setGeometry({centre - QPoint(m_room.width() / 2, m_room.height() / 2), m_room});
}

void HudHeadWindow::follow()
{
    const int radius = qRound(m_hud.headSize() / 2);
    const QRect head(m_room.width() / 2 - radius, m_room.height() / 2 - radius, 2 * radius, 2 * radius);
    setViewProperty("frame", head);
    setViewProperty("hasRoomForHelp", letsClicksThrough());
    setOutline(QRegion(head, QRegion::Ellipse), !m_hud.ignoresMouse());
    setVisible(m_hud.isHeadVisible());
}

QMargins HudHeadWindow::marginsOffScreen() const
{
    const QRect whole = geometry();
    // What is left of the window on the head's screen. A window that begins 50 pixels left of that
    // screen gets a left margin of 50.
    const QRect shown = whole & Platform::current().screens->toQt(m_hud.screenForHead().frame).toRect();
    return {shown.left() - whole.left(), shown.top() - whole.top(), whole.right() - shown.right(),
            whole.bottom() - shown.bottom()};
}

bool HudHeadWindow::event(QEvent *event)
{
    if (event->type() == QEvent::Enter)
        m_hud.pointerEnteredHead();
    else if (event->type() == QEvent::Leave)
        m_hud.pointerExitedChrome();
    return HudWindow::event(event);
}
