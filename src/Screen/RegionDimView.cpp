#include "Screen/RegionDimView.h"

#include "Platform/Facilities/OverlayWindow.h"

#include <QPainter>

using namespace Qt::StringLiterals;

RegionDimView::RegionDimView(const QRect &screen)
    : m_screen(screen), m_dims(OverlayWindow::showsTransparency()), m_font(u"JetBrains Mono"_s, -1, QFont::DemiBold)
{
    m_font.setPixelSize(11);
    OverlayWindow::prepareSign(*this);
    setGeometry(screen);
    setVisible(m_dims);
}

void RegionDimView::setSelection(const QRectF &selection)
{
    const QRect box = (selection & QRectF(m_screen)).toAlignedRect().translated(-m_screen.topLeft());
    if (box == m_box)
        return;
    const QRegion before = marks() + m_box;
    m_box = box;
    if (!m_dims) {
        if (hasBox()) // for Qt an empty mask means no mask
            setMask(marks());
        setVisible(hasBox());
    }
    update(before + marks() + m_box);
}

QString RegionDimView::label() const
{
    return u"%1×%2"_s.arg(m_box.width()).arg(m_box.height());
}

QRect RegionDimView::labelPlace() const
{
    const QSize size = QFontMetrics(m_font).size(Qt::TextSingleLine, label()) + QSize(6, 0);
    return {QPoint(m_box.center().x() - size.width() / 2, std::max(m_box.top() - 4 - size.height(), 4)), size};
}

QRegion RegionDimView::marks() const
{
    return QRegion(m_box.adjusted(-1, -1, 1, 1)) - m_box.adjusted(1, 1, -1, -1) + labelPlace();
}

void RegionDimView::paintEvent(QPaintEvent *)
{
    QPainter painter(this);
    painter.setCompositionMode(QPainter::CompositionMode_Source);
    painter.fillRect(QRect(QPoint(), size()), QColor::fromRgbF(0, 0, 0, 0.42f));
    if (!hasBox())
        return;
    painter.fillRect(m_box.adjusted(-1, -1, 1, 1), QColor(0x64, 0xd2, 0xff));
    painter.fillRect(m_box.adjusted(1, 1, -1, -1), Qt::transparent);

    painter.setCompositionMode(QPainter::CompositionMode_SourceOver);
    painter.fillRect(labelPlace(), QColor::fromRgbF(0, 0, 0, 0.55f));
    painter.setFont(m_font);
    painter.setPen(Qt::white);
    painter.drawText(labelPlace(), Qt::AlignCenter, label());
}
