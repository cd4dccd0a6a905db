#pragma once

#include <QFont>
#include <QRasterWindow>

/// Dims one screen but for the box that is being dragged, and lets all clicks through. Where the desktop shows no
/// transparency, it is only the box's outline and label.
class RegionDimView : public QRasterWindow
{
public:
    explicit RegionDimView(const QRect &screen);

    /// `selection` is on the desktop, as Qt counts.
    void setSelection(const QRectF &selection);

private:
    void paintEvent(QPaintEvent *) override;
    bool hasBox() const { return m_box.width() > 1 && m_box.height() > 1; }
    QString label() const;
    QRect labelPlace() const;
    QRegion marks() const;

    const QRect m_screen;
    const bool m_dims;
    QFont m_font;
    QRect m_box;
};
