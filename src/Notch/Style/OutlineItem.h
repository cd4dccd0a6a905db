#pragma once

#include "Island/Panel/NotchPanelShape.h"
#include "Platform/Published.h"

#include <QImage>
#include <QQuickItem>

/// Something drawn along the island's outline, also beyond the item's bounds. Only the corners are painted, and the
/// parts between them stretched. So a growing island paints nothing, and its edges are smooth without a GPU.
class OutlineItem : public QQuickItem
{
    Q_OBJECT
    QML_ANONYMOUS
    PUBLISHED(double, topExtension, setTopExtension)
    PUBLISHED(double, bottomRadius, setBottomRadius)
    PUBLISHED(double, minHeight, setMinHeight)

public:
    OutlineItem();

protected:
    /// The smallest island that has all four corners.
    struct Sample
    {
        NotchPanelShape shape;
        QRect frame; ///< inside the picture, which has the same room on all sides
        double pixelRatio = 1;

        QSize size() const { return frame.size() + QSize(2 * frame.x(), 2 * frame.y()); }
        bool operator==(const Sample &) const = default;
    };

    /// How far from the outline the item draws.
    virtual int reach() const = 0;
    /// A null image shows nothing.
    virtual QImage picture(const Sample &sample) = 0;
    void repaint();

private:
    Sample sample() const;
    QRectF outlineFrame() const;
    void itemChange(ItemChange change, const ItemChangeData &data) override;
    void updatePolish() override;
    QSGNode *updatePaintNode(QSGNode *oldNode, UpdatePaintNodeData *) override;

    Sample m_painted;
    QImage m_picture;
    bool m_isStale = true;
    bool m_isPictureNew = false;
};
