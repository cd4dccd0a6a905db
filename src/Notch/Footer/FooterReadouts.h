#pragma once

#include "Island/IslandFooterPolicy.h"
#include "Notch/RecordsForQml.h"
#include "Platform/Published.h"

RECORD_FOR_QML(ResourceReadout, resourceReadout)
ENUMS_FOR_QML(ResourceReadout)

/// The machine's load as the footer shows it.
class FooterReadouts : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    /// The figures change only while this is set: even a hidden item's change would draw the window anew.
    PUBLISHED(bool, isShown, setIsShown)
    PUBLISHED(ResourceReadout, processor, setProcessor)
    PUBLISHED(ResourceReadout, memory, setMemory)
    PUBLISHED(ResourceReadout, disk, setDisk)

public:
    FooterReadouts();

private:
    void follow();
};
