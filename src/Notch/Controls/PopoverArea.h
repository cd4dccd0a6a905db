#pragma once

#include "Platform/Published.h"

#include <QQuickItem>

/// The room that a popover takes. While it is visible it counts among its window's `OpenPopovers`.
class PopoverArea : public QQuickItem
{
    Q_OBJECT
    QML_ELEMENT
    PUBLISHED(bool, takesInput, setTakesInput, true)
    PUBLISHED(double, radius, setRadius)

public:
    PopoverArea();

Q_SIGNALS:
    void dismissed();
};
