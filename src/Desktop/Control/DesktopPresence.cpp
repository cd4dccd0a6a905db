#include "Desktop/Control/DesktopPresence.h"

#include "Platform/DelayedWork.h"
#include "Platform/Facilities/OverlayWindow.h"
#include "Platform/Platform.h"
#include "Settings/ToolSettings.h"
#include "Voice/Persona/VessaPersonality.h"

#include <QPainter>
#include <QPainterPath>
#include <QRasterWindow>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

class Banner : public QRasterWindow
{
public:
    explicit Banner(const Screens &screens)
    {
        OverlayWindow::prepareSign(*this);
        const Frame usable = screens.main().visibleFrame;
        setGeometry(screens.toQt({usable.midX() - 140, usable.minY() + 28, 280, 36}).toRect());
        if (!OverlayWindow::showsTransparency())
            setMask(outline().toFillPolygon().toPolygon());
    }

private:
    QPainterPath outline() const
    {
        QPainterPath path;
        path.addRoundedRect(QRect(QPoint(), size()), 10, 10);
        return path;
    }

    void paintEvent(QPaintEvent *) override
    {
        QPainter painter(this);
        painter.setRenderHint(QPainter::Antialiasing);
        painter.setCompositionMode(QPainter::CompositionMode_Source);
        painter.fillPath(outline(), QColor::fromRgbF(0, 0, 0, 0.72f));
        painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
        QFont font(u"Inter"_s, -1, QFont::DemiBold);
        font.setPixelSize(12);
        painter.setFont(font);
        painter.setPen(Qt::white);
        painter.drawText(QRect(QPoint(), size()), Qt::AlignCenter,
                         u"%1 controlling — hands off"_s.arg(VessaPersonality::currentName()));
    }
};

struct Presence
{
    std::optional<Banner> banner;
    DelayedWork hideWork;
};

Presence &presence()
{
    return Platform::current().shared<Presence>();
}

} // namespace

void DesktopPresence::show()
{
    if (!BrillhavenSettings::desktopPresenceEnabled())
        return hide();
    std::optional<Banner> &banner = presence().banner;
    if (!banner)
        banner.emplace(*Platform::current().screens);
    banner->setVisible(true);
    OverlayWindow::raise(*banner);
    scheduleAutoHide(2500ms);
}

void DesktopPresence::hide()
{
    presence().hideWork.cancel();
    presence().banner.reset();
}

void DesktopPresence::scheduleAutoHide(std::chrono::milliseconds delay)
{
    presence().hideWork.start(*Platform::current().clock, delay, hide);
}
