#include "Notch/Dictation/OverlayController.h"

#include "App/Island/IslandState.h"
#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Dictation/OverlayPolicy.h"
#include "Island/IslandPanel.h"
#include "Island/ScreenDetector.h"
#include "Notch/Dictation/DictationBulgeShape.h"
#include "Notch/Style/IslandPalette.h"
#include "Platform/Log.h"
#include "Platform/OverlayWindow.h"
#include "Platform/Platform.h"

#include <QQmlComponent>
#include <QQuickWindow>

using namespace Qt::StringLiterals;

static OverlayPolicy::Content contentOf(const DictationController &dictation)
{
    return {.phase = dictation.phase(),
            .statusText = dictation.statusText(),
            .livePreview = dictation.livePreview(),
            .talkPreview = dictation.talkPreview(),
            .talkPreviewActive = dictation.talkPreviewActive(),
            .approvalDraft = dictation.isAwaitingApproval() ? std::optional(dictation.approvalDraft()) : std::nullopt};
}

static QColor pipColor(OverlayPolicy::Pip pip)
{
    switch (pip) {
    case OverlayPolicy::Pip::Recording:
        return IslandPalette::red();
    case OverlayPolicy::Pip::Busy:
        return IslandPalette::amber();
    case OverlayPolicy::Pip::Success:
        return IslandPalette::green();
    case OverlayPolicy::Pip::Idle:
        break;
    }
    return Qt::transparent;
}

OverlayController::OverlayController(DictationController &dictation, const IslandState &island, QQmlEngine &engine)
    : m_dictation(dictation), m_island(island), m_engine(engine)
{
    using Of = DictationController;
    for (const auto changed : {&Of::phaseChanged, &Of::statusTextChanged, &Of::livePreviewChanged,
                               &Of::talkPreviewChanged, &Of::talkPreviewActiveChanged, &Of::notchExpandedChanged})
        connect(&dictation, changed, this, &OverlayController::refresh);
    dictation.setOverlay(this);
}

OverlayController::~OverlayController()
{
    m_dictation.setOverlay(nullptr);
}

void OverlayController::show()
{
    if (!m_window)
        buildWindow();
    if (!m_view || m_window->isVisible())
        return;
    update();
    m_window->show();
    m_window->raise();
}

void OverlayController::hide()
{
    if (!m_view)
        return;
    m_window->hide();
    m_view->setProperty("isBusy", false); // or the spinner would go on unseen
}

void OverlayController::refresh()
{
    if (m_view && m_window->isVisible())
        update();
}

void OverlayController::buildWindow()
{
    m_window = std::make_unique<QQuickWindow>();
    OverlayWindow::prepare(*m_window);
    m_window->setFlags(m_window->flags() | Qt::WindowTransparentForInput | Qt::WindowDoesNotAcceptFocus);
    m_window->setTitle(u"Brillhaven dictation"_s);
    m_window->setColor(Qt::transparent);

    QQmlComponent component(&m_engine, QUrl(u"qrc:/Brillhaven/Notch/Dictation/DictationBulgeView.qml"_s));
    m_view.reset(qobject_cast<QQuickItem *>(component.createWithInitialProperties(
        {{u"parent"_s, QVariant::fromValue(m_window->contentItem())}, {u"width"_s, OverlayPolicy::idleBulgeWidth}})));
    if (!m_view)
        return log("[Dictation] the overlay's view failed: "_L1 + component.errorString());

    const auto checkTransparency = [this] {
        m_showsTransparency = OverlayWindow::showsTransparency();
        cutToShape();
    };
    connect(m_view.get(), &QQuickItem::heightChanged, this, &OverlayController::cutToShape);
    OverlayWindow::watchTransparency(this, checkTransparency);
    checkTransparency();
}

void OverlayController::update()
{
    const OverlayPolicy::Content content = contentOf(m_dictation);
    m_view->setProperty("line", OverlayPolicy::displayLine(content));
    m_view->setProperty("pipColor", pipColor(OverlayPolicy::pip(content)));
    m_view->setProperty("isRecording", content.phase == DictationPhase::Recording);
    m_view->setProperty("isBusy", isWorkingOnText(content.phase));
    m_view->setProperty("notchExpanded", m_dictation.notchExpanded());

    const Screens &screens = *Platform::current().screens;
    const IslandPanel &panel = m_island.panel();
    const Frame frame = OverlayPolicy::frame(OverlayPolicy::height(content), m_dictation.settings().overlayPosition(),
                                             ScreenDetector::preferredScreen(screens),
                                             {panel.sharedVisualIslandFrame(), panel.sharedPanelFrame()});
    if (const QRect place = screens.toQt(frame).toRect(); place != m_window->geometry())
        m_window->setGeometry(place);
}

/// Without a compositor, what should be transparent is black.
void OverlayController::cutToShape()
{
    const QPainterPath outline = DictationBulgeShape::path(m_view->boundingRect());
    const QTransform enlarged = QTransform::fromScale(8, 8); // at its own size a curve becomes two or three lines
    m_window->setMask(m_showsTransparency ? QRegion()
                                          : enlarged.inverted().map(outline.toFillPolygon(enlarged)).toPolygon());
}
