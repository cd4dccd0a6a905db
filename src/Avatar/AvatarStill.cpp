/*
 * Paints a picture that fills the item and is cut to rounded corners. Becoming visible or getting
 * another name leads to readIfVisible, which loads a named picture on the spot and the video
 * avatar's still in the background, then asks for a repaint.
 */
#include "Avatar/AvatarStill.h"

#include "Companion/Avatars/VideoAvatarCatalog.h"
#include "Platform/Background.h"

#include <QPainter>

using namespace Qt::StringLiterals;

AvatarStill::AvatarStill()
{
    connect(this, &AvatarStill::radiusChanged, this, [this] { update(); });
}

void AvatarStill::componentComplete()
{
    QQuickPaintedItem::componentComplete();
    connect(this, &QQuickItem::visibleChanged, this, &AvatarStill::readIfVisible);
    connect(this, &AvatarStill::nameChanged, this, [this] {
        m_isAskedFor = false;
        readIfVisible();
    });
    readIfVisible();
}

void AvatarStill::readIfVisible()
{
    // The order matters: a hidden item returns before the flag is set, so the picture is still
    // read once the item shows.
    if (!isVisible() || std::exchange(m_isAskedFor, true))
        return;
    if (!m_name.isEmpty()) {
        m_picture = QImage(u":/Brillhaven/Avatar/%1.png"_s.arg(m_name));
        return update();
    }
    const auto read = [folders = VideoAvatarCatalog::searchPaths()] {
        return VideoAvatarCatalog::fallbackStill(folders);
    };
    Background::run(this, read, [this](const QImage &picture) {
        m_picture = picture;
        update();
    });
}

void AvatarStill::paint(QPainter *painter)
{
    painter->setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    painter->setPen(Qt::NoPen);
    // Without a name the dark ground is painted even while the picture is still being read.
    if (m_name.isEmpty()) {
        painter->setBrush(QColor::fromRgbF(0.08F, 0.05F, 0.12F));
        painter->drawRoundedRect(boundingRect(), m_radius, m_radius);
    }
    if (m_picture.isNull())
        return;

    // Shrunk here, since the painter would do it coarsely.
    const double scale = painter->transform().m11();
    const QImage fitted =
        m_picture.scaled((size() * scale).toSize(), Qt::KeepAspectRatioByExpanding, Qt::SmoothTransformation);
    // An item of 100×50 at scale 2 asks for 200×100 pixels, and a square picture becomes 200×200.
    // That is 100×100 in item units, so the margin is 0 and -25: the picture is centred and loses
    // 25 units above and below.
    const QSizeF margin = (size() - QSizeF(fitted.size()) / scale) / 2;
    QBrush brush(fitted);
    brush.setTransform(QTransform::fromTranslate(margin.width(), margin.height()).scale(1 / scale, 1 / scale));
    painter->setBrush(brush);
    painter->drawRoundedRect(boundingRect(), m_radius, m_radius);
}

#include "moc_AvatarStill.cpp"
