#include "Notch/PanelWindowController.h"

#include "App/AppState.h"
#include "App/IslandState.h"
#include "Island/NotchMetrics.h"
#include "Perf/PerfJourney.h"
#include "Platform/Log.h"
#include "Platform/OverlayWindow.h"
#include "Platform/Platform.h"

#include <QPainterPath>
#include <QQuickView>

#include <algorithm>

using namespace Qt::StringLiterals;

/// What the island and a popover beside it take up at most.
constexpr double largestPanelWidth = 1520;

PanelWindowController::PanelWindowController(AppState &app, QQmlEngine &engine) : m_app(app), m_engine(engine)
{
    m_motion.setDuration(250);
    m_motion.setEasingCurve(QEasingCurve::OutCubic);
    connect(&m_motion, &QVariantAnimation::valueChanged, this,
            [this](const QVariant &frame) { setIslandFrame(frame.toRectF()); });
    connect(this, &PanelWindowController::islandFrameChanged, this, &PanelWindowController::applyShape);
    connect(app.island(), &IslandState::surfaceChanged, this, &PanelWindowController::moveIsland);
    connect(Platform::current().screens.get(), &Screens::changed, this, &PanelWindowController::placePanel);
    OverlayWindow::watchTransparency(this, [this] { checkTransparency(); });
    connect(&m_motion, &QVariantAnimation::finished, this, [this] {
        if (m_app.island()->isExpanded())
            PerfJourney::end(PerfJourney::ID::IslandExpand);
    });
    app.island()->setPanel(this);
}

PanelWindowController::~PanelWindowController()
{
    m_app.island()->setPanel(nullptr);
}

Frame PanelWindowController::sharedVisualIslandFrame() const
{
    return m_panel ? Platform::current().screens->fromQt(islandFrame().translated(m_panel->position())) : Frame();
}

void PanelWindowController::showPanel()
{
    if (m_panel) {
        placePanel();
        m_panel->show();
        return m_panel->raise();
    }

    m_panel = std::make_unique<QQuickView>(&m_engine, nullptr);
    OverlayWindow::prepare(*m_panel);
    m_panel->setTitle(u"Brillhaven"_s);
    m_panel->setColor(Qt::transparent);
    m_panel->setResizeMode(QQuickView::SizeRootObjectToView);
    m_panel->setInitialProperties({{u"panel"_s, QVariant::fromValue(this)}});
    m_panel->setSource(QUrl(u"qrc:/Brillhaven/Notch/NotchPanelView.qml"_s));
    connect(m_panel.get(), &QQuickWindow::frameSwapped, this, &PanelWindowController::frameShown);
    placePanel();
    m_panel->show();
    const QRect frame = m_panel->geometry();
    log(u"[Brillhaven] panel frame=%1,%2 %3x%4"_s.arg(frame.x()).arg(frame.y()).arg(frame.width()).arg(frame.height()));
    PerfJourney::end(PerfJourney::ID::ColdLaunch);
}

void PanelWindowController::close()
{
    m_motion.stop();
    m_panel.reset();
}

void PanelWindowController::placePanel()
{
    if (!m_panel)
        return;
    const Screens &screens = *Platform::current().screens;
    const Frame screen = screens.main().frame;
    const double width = std::min(screen.width, largestPanelWidth);
    const double left =
        std::clamp(NotchMetrics::of(screens.main()).centre - width / 2, screen.minX(), screen.maxX() - width);
    m_panel->setGeometry(screens.toQt({left, screen.y, width, screen.height}).toRect());
    m_panel->create();
    m_motion.stop();
    setIslandFrame(targetFrame());
    checkTransparency();
}

double PanelWindowController::islandRadius() const
{
    return std::min(22.0, islandFrame().height() / 2);
}

QRectF PanelWindowController::targetFrame() const
{
    const Screen screen = Platform::current().screens->main();
    const NotchMetrics notch = NotchMetrics::of(screen);
    QSizeF size(notch.width, notch.height);
    if (m_app.island()->surface() == IslandState::IslandSurface::Expanded)
        size = {std::min({std::max(notch.width + 280, 620.0), screen.frame.width - 40, 720.0}),
                std::min(438.0, screen.frame.height - 40)};
    const QRectF frame(QPointF(notch.centre - size.width() / 2 - m_panel->x(), 0), size);
    return frame.toRect(); // between two pixels its sides would look blurred
}

void PanelWindowController::moveIsland()
{
    if (!m_panel)
        return;
    m_motion.stop();
    m_motion.setStartValue(islandFrame());
    m_motion.setEndValue(targetFrame());
    m_motion.start();
}

void PanelWindowController::checkTransparency()
{
    if (!m_panel)
        return;
    m_isCut = !OverlayWindow::showsTransparency();
    m_panel->setMask(m_isCut ? islandOutline() : QRegion());
}

QRegion PanelWindowController::islandOutline() const
{
    QPainterPath outline;
    const double radius = islandRadius();
    outline.addRoundedRect(islandFrame().adjusted(0, -radius, 0, 0), radius, radius);
    return outline.toFillPolygon().toPolygon();
}

void PanelWindowController::applyShape()
{
    if (!m_panel)
        return;
    OverlayWindow::setInputShape(*m_panel, islandFrame().toAlignedRect());
    if (m_isCut)
        m_panel->setMask(m_panel->mask() & islandOutline()); // what is new is black until it has been drawn
}

void PanelWindowController::frameShown()
{
    if (m_panel && m_isCut)
        m_panel->setMask(islandOutline());
}

#include "moc_PanelWindowController.cpp"
