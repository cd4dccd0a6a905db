/*
 * Holds what the companion's windows share: loading the QML view, and turning an outline into the
 * region that takes input and the mask that is shown. setOutline stores the outline, and
 * applyShapes joins it with the open popovers, so it runs again whenever those change. follow is
 * pure virtual, so a derived class has to make the first call itself.
 */
#include "HUD/HudWindow.h"

#include "App/Companion/Hud/CompanionHudController.h"
#include "Notch/Controls/OpenPopovers.h"
#include "Platform/Facilities/OverlayWindow.h"
#include "Platform/Log.h"

#include <QQmlComponent>
#include <QQuickItem>

using namespace Qt::StringLiterals;

HudWindow::HudWindow(CompanionHudController &hud)
    : OverlayView(u"Brillhaven HUD"_s),
      m_hud(hud),
      m_letsClicksThrough(OverlayWindow::letsClicksThrough()),
      m_isCut(!OverlayWindow::showsTransparency())
{
    connect(&OpenPopovers::of(*this), &OpenPopovers::changed, this, &HudWindow::applyShapes);
    OverlayWindow::watchTransparency(this, [this] {
        m_isCut = !OverlayWindow::showsTransparency();
        follow();
    });
    // On a screen with another scale, the same region means other pixels.
    connect(this, &QWindow::screenChanged, this, [this] { OverlayWindow::setInputShape(*this, m_inputRegion); });
}

HudWindow::~HudWindow()
{
    // m_view is destroyed after m_outline and m_inputRegion, so a popover that closes along with
    // it must no longer reach applyShapes.
    OpenPopovers::of(*this).disconnect(this);
}

void HudWindow::load(QQmlEngine &engine, const QString &file)
{
    create();
    // m_inputRegion begins empty and applyShapes only hands on differences, so the platform's
    // window has to begin with the empty region as well.
    OverlayWindow::setInputShape(*this, {});
    QQmlComponent component(&engine, QUrl("qrc:/Brillhaven/HUD/"_L1 + file));
    m_view.reset(qobject_cast<QQuickItem *>(component.createWithInitialProperties(
        {{u"hud"_s, QVariant::fromValue(&m_hud)}, {u"parent"_s, QVariant::fromValue(contentItem())}})));
    if (!m_view)
        log("[Brillhaven] the companion's view failed: "_L1 + component.errorString());
}

void HudWindow::setViewProperty(const char *name, const QVariant &value)
{
    // If the QML file failed to load there is no view, and the value is dropped.
    if (m_view)
        m_view->setProperty(name, value);
}

void HudWindow::setOutline(const QRegion &outline, bool takesInput)
{
    m_outline = outline;
    m_takesInput = takesInput;
    applyShapes();
}

void HudWindow::applyShapes()
{
    const OpenPopovers &popovers = OpenPopovers::of(*this);
    const QRegion input = m_takesInput ? m_outline + popovers.inputRegion() : QRegion();
    // Stores the new region and compares it with the old one, so the platform is only called on a
    // real change.
    if (std::exchange(m_inputRegion, input) != input)
        OverlayWindow::setInputShape(*this, input);

    const QRegion offWindow(-1, -1, 1, 1); // an empty mask would show the whole window
    // A window that isn't cut gets the empty region, which takes its mask away.
    const QRegion shown = m_isCut ? m_outline + popovers.visibleRegion() + offWindow : QRegion();
    if (shown != mask())
        setMask(shown);
}
