/*
 * Keeps a small picture of the outline and stretches it to the item's real size as a nine-patch.
 * Changes of geometry, window or pixel ratio lead to polish(), where updatePolish() asks the
 * subclass for a new picture only if the sample changed or repaint() marked it stale.
 * updatePaintNode() then hands the picture to the scene graph.
 */
#include "Notch/Style/OutlineItem.h"

#include <QQuickWindow>
#include <QSGNinePatchNode>
#include <QtMath>

OutlineItem::OutlineItem()
{
    setFlag(ItemHasContents);
    for (const auto changed :
         {&OutlineItem::topExtensionChanged, &OutlineItem::bottomRadiusChanged, &OutlineItem::minHeightChanged})
        connect(this, changed, this, &QQuickItem::polish);
    for (const auto changed : {&QQuickItem::widthChanged, &QQuickItem::heightChanged})
        connect(this, changed, this, &QQuickItem::polish);
}

void OutlineItem::repaint()
{
    m_isStale = true;
    polish();
}

QRectF OutlineItem::outlineFrame() const
{
    return {0, 0, width(), std::max(height(), minHeight())};
}

OutlineItem::Sample OutlineItem::sample() const
{
    // With a top extension of 10, a bottom radius of 20 and a reach of 36, corner is 58 and the
    // frame at most 116 × 116. Any larger island gives the same sample.
    const int corner = qCeil(std::max(topExtension(), bottomRadius())) + reach() + 2;
    const int room = qCeil(topExtension()) + reach();
    // At least four radii wide, or the corners would get smaller.
    const QSize largest(std::max(2 * corner, 4 * qCeil(bottomRadius())), 2 * corner);
    return {.shape = {topExtension(), bottomRadius()},
            .frame = {QPoint(room, room), outlineFrame().size().toSize().boundedTo(largest)},
            .pixelRatio = window()->effectiveDevicePixelRatio()};
}

void OutlineItem::itemChange(ItemChange change, const ItemChangeData &data)
{
    if (change == ItemSceneChange || change == ItemDevicePixelRatioHasChanged)
        polish();
    QQuickItem::itemChange(change, data);
}

void OutlineItem::updatePolish()
{
    const Sample wanted = sample();
    // The exchange stands first so that the flag is cleared even if the sample has changed as
    // well.
    if (std::exchange(m_isStale, false) || wanted != m_painted) {
        m_painted = wanted;
        m_picture = wanted.frame.isEmpty() ? QImage() : picture(wanted);
        m_isPictureNew = true;
    }
    // Needed even with the old picture, because the bounds follow the item's size.
    update();
}

QSGNode *OutlineItem::updatePaintNode(QSGNode *oldNode, UpdatePaintNodeData *)
{
    if (m_picture.isNull()) {
        delete oldNode;
        return nullptr;
    }

    auto *node = oldNode ? static_cast<QSGNinePatchNode *>(oldNode) : window()->createNinePatchNode();
    // A new node has no texture yet, even if the picture is an old one.
    if (std::exchange(m_isPictureNew, false) || !oldNode)
        node->setTexture(window()->createTextureFromImage(m_picture));

    const int room = m_painted.frame.x();
    // Leaves at least two pixels in the middle to stretch: a picture 208 wide gets 103 on each
    // side.
    const int side = m_painted.size().width() / 2 - 1;
    const int end = m_painted.size().height() / 2 - 1;
    node->setBounds(outlineFrame().adjusted(-room, -room, room, room));
    node->setDevicePixelRatio(m_picture.devicePixelRatio());
    node->setPadding(side, end, side, end);
    node->update();
    return node;
}

#include "moc_OutlineItem.cpp"
