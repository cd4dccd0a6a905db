/*
 * Keeps a transparent window over the part of the preferred screen that the island needs, and
 * moves the QML panel inside it. `fitScreen` sets `m_room`, the most the window may cover;
 * `coverOnly` and `coverAll` then choose `m_place` within it. When the place or the driver's frame
 * changes, `placeView` works out the panel's position against `m_place` again, so the panel keeps
 * its spot on the desktop. Window coordinates therefore hold only until the next change of place.
 */
#include "Notch/Window/PanelWindow.h"

#include "App/Panel/PanelFrameDriver.h"
#include "Island/IslandDisplayMetrics.h"
#include "Island/IslandGeometry.h"
#include "Island/ScreenDetector.h"
#include "Notch/AppForQml.h"
#include "Platform/Facilities/OverlayWindow.h"
#include "Platform/Log.h"

#include <QCoreApplication>
#include <QMouseEvent>
#include <QQmlComponent>
#include <QQuickItem>

#include <algorithm>

using namespace Qt::StringLiterals;

/// The width of the island with popovers at both sides.
constexpr double largestWidth = 1520;

PanelWindow::PanelWindow(QQmlEngine &engine, PanelFrameDriver &driver, const Screens &screens)
    : OverlayView(u"Brillhaven"_s), m_driver(driver), m_screens(screens)
{
    fitScreen();
    create();
    OverlayWindow::keepPictureInPlace(*this);

    QVariantMap properties = notchProperties();
    properties.insert(u"presentation"_s, QVariant::fromValue(&driver.presentation()));
    // Only the visual parent: `m_view` owns the item, and is destroyed before the base class takes
    // down its content item.
    properties.insert(u"parent"_s, QVariant::fromValue(contentItem()));
    properties.insert(u"showsOrb"_s, false);
    properties.insert(u"isComplete"_s, false);
    QQmlComponent component(&engine, QUrl(u"qrc:/Brillhaven/Notch/NotchPanelView.qml"_s));
    m_view.reset(qobject_cast<QQuickItem *>(component.createWithInitialProperties(properties)));
    if (!m_view)
        log("[Brillhaven] the island's view failed: "_L1 + component.errorString());
    placeView();

    connect(&driver, &PanelFrameDriver::frameChanged, this, &PanelWindow::placeView);
    connect(this, &QQuickWindow::afterAnimating, this, [] { ++IslandDisplayMetrics::layouts; });
}

PanelWindow::~PanelWindow() = default;

void PanelWindow::fitScreen()
{
    const Screen preferred = ScreenDetector::preferredScreen(m_screens);
    m_notch = NotchMetrics::of(preferred);
    const Frame &whole = preferred.frame;
    const double width = std::min(whole.width, largestWidth);
    // Centres the room on the notch, but keeps it on the screen: with a screen from 0 to 1920 and
    // the notch at 960, left is 960 - 760 = 200. On a screen from 0 to 1280 both bounds are 0, so
    // the room fills the width.
    const double left = std::clamp(m_notch.centre - width / 2, whole.minX(), whole.maxX() - width);
    m_room = m_screens.toQt({left, whole.y, width, whole.height}).toRect();
    m_place = m_room;
    setGeometry(m_place);

    if (m_view) {
        const QVariantMap properties = notchProperties();
        for (const auto &[name, value] : properties.asKeyValueRange())
            m_view->setProperty(qPrintable(name), value);
    }
    placeView();
    Q_EMIT screenFitted();
}

bool PanelWindow::coverOnly(const QRect &part)
{
    // The part is first moved from window to desktop coordinates: with the window at x = 200, a
    // part at 100 starts at 300, and what lay at 150 in the window lies at 50 afterwards.
    return cover(part.translated(m_place.topLeft()) & m_room);
}

bool PanelWindow::coverAll()
{
    return cover(m_room);
}

bool PanelWindow::cover(const QRect &place)
{
    // Stored before `setGeometry`, because `event` compares arriving moves and resizes with
    // `m_place` and would otherwise ask for the old place.
    if (std::exchange(m_place, place) == place)
        return false;
    setGeometry(place);
    placeView();
    // Posted, not sent, so that the caller can renew the input region for the new place before the
    // move is handled.
    if (m_hasPointer) // otherwise the item that comes to lie at the pointer's old coordinates would seem pointed at
        QCoreApplication::postEvent(this,
                                    new QMouseEvent(QEvent::MouseMove, m_pointer - place.topLeft(), m_pointer,
                                                    Qt::NoButton, Qt::NoButton, Qt::NoModifier));
    return true;
}

/// Shows the orb once the bare island is on screen, and then the rest.
void PanelWindow::exposeEvent(QExposeEvent *event)
{
    OverlayView::exposeEvent(event);
    if (!m_view || !isExposed() || m_view->property("showsOrb").toBool())
        return;
    m_view->setProperty("showsOrb", true);
    // Queued, since the signal can come from the render thread, while items may be changed only on
    // the window's own thread.
    connect(
        this, &QQuickWindow::frameSwapped, this, [this] { m_view->setProperty("isComplete", true); },
        Qt::ConnectionType(Qt::QueuedConnection | Qt::SingleShotConnection));
}

void PanelWindow::warmUp()
{
    if (!m_view)
        return;
    m_view->setProperty("isComplete", true);
    m_view->setProperty("isWarmingUp", true);
    // Queued, so that the flag falls only after the frame in progress has taken in the open
    // island; a direct call would clear it too early.
    connect(
        this, &QQuickWindow::afterAnimating, this, [this] { m_view->setProperty("isWarmingUp", false); },
        Qt::ConnectionType(Qt::QueuedConnection | Qt::SingleShotConnection));
}

bool PanelWindow::event(QEvent *event)
{
    if (event->type() == QEvent::Enter || event->type() == QEvent::Leave)
        m_hasPointer = event->type() == QEvent::Enter;
    if (event->type() == QEvent::Enter || event->type() == QEvent::MouseMove)
        m_pointer = static_cast<QSinglePointEvent *>(event)->globalPosition();
    // Asks for the place again: after a late event with an old place, Qt would drop the newer request.
    if ((event->type() == QEvent::Move || event->type() == QEvent::Resize) && geometry() != m_place)
        setGeometry(m_place);
    return OverlayView::event(event);
}

void PanelWindow::keyPressEvent(QKeyEvent *event)
{
    OverlayView::keyPressEvent(event);
    // A popover or a field has taken its Escape before this.
    if (event->key() != Qt::Key_Escape || event->isAccepted() || !AppForQml::state)
        return;
    IslandState &island = *AppForQml::state->island();
    ChatState &chat = *AppForQml::state->chat();
    event->accept();
    // One press takes one step back: the settings, then a confirmation, then a question, and only
    // then the island. The repeats of a held key never minimize the island.
    if (island.showSettings())
        island.closeSettings();
    else if (!chat.confirmFlow()->refuse() && !chat.cancelQuestion() && !event->isAutoRepeat())
        island.minimizeIsland();
}

QVariantMap PanelWindow::notchProperties() const
{
    return {{u"hasNotch"_s, ScreenDetector::hasNotch(ScreenDetector::preferredScreen(m_screens))},
            {u"notchHeight"_s, m_notch.height},
            {u"notchW"_s, m_notch.width}};
}

QRectF PanelWindow::panelRect() const
{
    const QRectF panel = m_screens.toQt(m_driver.frame());
    return {panel.x() - m_place.x(), 0, panel.width(), panel.height()};
}

QRectF PanelWindow::collapsedHitRect() const
{
    return IslandGeometry::collapsedHitRect(panelRect(), m_notch, m_driver.collapsedHeight());
}

bool PanelWindow::isStrip() const
{
    return m_driver.collapsedHeight() < m_notch.height;
}

QPoint PanelWindow::fromDesktop(QPointF point) const
{
    return m_screens.toQt({point.x(), point.y()}).topLeft().toPoint() - m_place.topLeft();
}

void PanelWindow::placeView()
{
    if (!m_view)
        return;
    const QRectF panel = panelRect();
    m_view->setPosition(panel.topLeft());
    m_view->setSize(panel.size());
}

#include "moc_PanelWindow.cpp"
