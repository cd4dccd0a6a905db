#pragma once

#include "Platform/Facilities/Frame.h"

#include <QList>
#include <QObject>
#include <QRectF>
#include <QString>

#include <optional>

struct Screen
{
    QString name;
    Frame frame;
    Frame visibleFrame; ///< without panels and docks
    double scale = 1;

    double topInset = 0; ///< height of a camera housing
    std::optional<Frame> topLeftArea, topRightArea; ///< what lies beside it; none on most screens
};

/// The screens of the desktop, the main one first.
class Screens : public QObject
{
    Q_OBJECT

public:
    virtual QList<Screen> all() const { return {}; }
    /// A screen of no size if there is none.
    Screen main() const { return all().value(0); }
    Q_SIGNAL void changed();

    /// Where the pointer is, counted as in `Frame`; none where the desktop tells that only to the window beneath it.
    virtual std::optional<QPointF> pointer() const { return {}; }

    // The one place where y is turned round, for windows and items of Qt.
    QRectF toQt(const Frame &frame) const;
    Frame fromQt(const QRectF &rectangle) const;

protected:
    /// Where Qt has the main screen's bottom left corner.
    virtual QPointF origin() const { return {0, main().frame.height}; }
};
