/*
 * Shows the chat bubble beside the companion's head, and decides when its window has the keyboard.
 * The controller's signals drive it: openOrClose handles the start and end of a conversation, and
 * follow places the bubble and sets its outline. Closing runs in two timed steps that share one
 * timer, so that opening again stops whichever is pending. Key presses, mouse presses and loss of
 * focus go back to the controller or to the shared keyboard focus.
 */
#include "HUD/HudBubbleWindow.h"

#include "App/Companion/Hud/CompanionHudController.h"
#include "Notch/AppForQml.h"
#include "Notch/Controls/OpenPopovers.h"
#include "Platform/KeyFocus.h"
#include "Platform/Platform.h"

#include <QGuiApplication>
#include <QPainterPath>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using Hud = CompanionHudController;

constexpr double cornerRadius = 16;
/// How long the closing bubble keeps the keys. An island that opens in its place has taken them by then, and keeps
/// them.
constexpr auto keysBackDelay = 50ms;
constexpr auto fadeTime = 450ms;

static QRegion outlineOf(const QRect &bubble)
{
    // The curves are flattened at eight times the size, then the points are scaled back and
    // rounded to whole pixels.
    QPainterPath path;
    path.addRoundedRect(bubble, cornerRadius, cornerRadius);
    const QTransform enlarged = QTransform::fromScale(8, 8); // at its own size, a curve would become two or three lines
    return enlarged.inverted().map(path.toFillPolygon(enlarged)).toPolygon();
}

HudBubbleWindow::HudBubbleWindow(CompanionHudController &hud, QQmlEngine &engine) : HudWindow(hud)
{
    load(engine, u"HudChatBubble.qml"_s);
    qGuiApp->installEventFilter(this); // the only way to notice presses while a help tip is shown
    connect(&hud, &Hud::isExpandedChanged, this, &HudBubbleWindow::openOrClose);
    connect(&hud, &Hud::bubbleFrameChanged, this, &HudBubbleWindow::follow);
    connect(&hud, &Hud::isDraggingChanged, this, &HudBubbleWindow::follow);
    connect(&hud, &Hud::keysWanted, this, [this] { KeyFocus::shared().take(*this); });
    // Focus on the content item means that no control in the bubble has it, as after a menu
    // closes. The connection is queued, so the check sees where the focus came to rest and not a
    // step on the way.
    const auto refocusAfterMenu = [this] {
        if (activeFocusItem() == contentItem())
            m_hud.refocusWhisperField();
    };
    connect(this, &QQuickWindow::activeFocusItemChanged, this, refocusAfterMenu, Qt::QueuedConnection);
    // The controller may be expanded already, and would then send no signal.
    openOrClose();
}

HudBubbleWindow::~HudBubbleWindow()
{
    KeyFocus::shared().giveBack(*this);
}

void HudBubbleWindow::openOrClose()
{
    // Comes first, so that the view learns of the change before the window is shown or the timer
    // starts.
    follow();
    if (m_hud.isExpanded()) {
        m_closing.cancel();
        setVisible(true);
        return;
    }
    OpenPopovers::of(*this).dismissAll();
    Clock &clock = *Platform::current().clock;
    // The keys go back after 50 ms and the window is hidden 450 ms later, half a second after the
    // closing began. It has to stay visible until then for the fade to be seen.
    m_closing.start(clock, keysBackDelay, [this, &clock] {
        KeyFocus::shared().giveBack(*this);
        m_closing.start(clock, fadeTime, [this] { hide(); });
    });
}

/// The bubble steps aside while the head is dragged, so that the user sees what the head is put on.
void HudBubbleWindow::follow()
{
    const bool isOpen = m_hud.isExpanded() && !m_hud.isDragging();
    QRegion outline;
    // A closed bubble keeps its last geometry and frame, so it fades where it stood.
    if (isOpen) {
        const Screens &screens = *Platform::current().screens;
        const QRectF bubble = screens.toQt(m_hud.bubbleFrame());
        QRect place = screens.toQt(m_hud.screenForHead().visibleFrame).toRect();
        // Without click-through, a window as large as the screen would swallow presses meant for
        // what lies below, so it shrinks to the bubble.
        if (!letsClicksThrough())
            place &= bubble.toAlignedRect();
        if (place != geometry())
            setGeometry(place);
        // The frame is relative to the window: a bubble at (1000, 200) in a window at (0, 25) is
        // drawn at (1000, 175).
        const QRect frame(bubble.topLeft().toPoint() - place.topLeft(), bubble.size().toSize());
        setViewProperty("frame", frame);
        outline = outlineOf(frame);
    }
    setViewProperty("fades", !isCut());
    setViewProperty("isOpen", isOpen);
    setOutline(outline, isOpen);
}

void HudBubbleWindow::keyPressEvent(QKeyEvent *event)
{
    const bool hasMenu = !OpenPopovers::of(*this).inputRegion().isEmpty();
    // Escape undoes one thing at a time. An open menu gets the key first; then a pending
    // confirmation is refused, or else a question is cancelled, and only if there was neither does
    // the bubble collapse.
    if (event->key() != Qt::Key_Escape || hasMenu)
        HudWindow::keyPressEvent(event);
    else if (ChatState &chat = *AppForQml::state->chat(); !chat.confirmFlow()->refuse() && !chat.cancelQuestion())
        m_hud.collapse();
}

bool HudBubbleWindow::eventFilter(QObject *watched, QEvent *event)
{
    // The filter sits on the application and sees the events of other objects too, hence the
    // comparison. It returns false, so the press still reaches its target.
    if (watched == this && isPress(*event))
        KeyFocus::shared().take(*this);
    return false;
}

bool HudBubbleWindow::event(QEvent *event)
{
    switch (event->type()) {
    case QEvent::Enter: m_hud.pointerEnteredChrome(); break;
    case QEvent::Leave: m_hud.pointerExitedChrome(); break;
    case QEvent::FocusOut:
        OpenPopovers::of(*this).dismissAll();
        m_hud.keysLeft();
        break;
    default: break;
    }
    return HudWindow::event(event);
}
