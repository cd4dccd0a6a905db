/*
 * Registers a popover with the OpenPopovers of each window it enters; leaving registers nothing.
 */
#include "Notch/Controls/PopoverArea.h"

#include "Notch/Controls/OpenPopovers.h"

PopoverArea::PopoverArea()
{
    connect(this, &QQuickItem::windowChanged, this, [this](QQuickWindow *window) {
        if (window)
            OpenPopovers::of(*window).add(*this);
    });
}

#include "moc_PopoverArea.cpp"
