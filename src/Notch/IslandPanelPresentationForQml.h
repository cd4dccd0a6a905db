/*
 * Makes `IslandPanelPresentation` known to QML by name, without letting QML create one.
 */
#pragma once

#include "Island/Panel/IslandPanelPresentation.h"

#include <QtQml/qqmlregistration.h>

struct IslandPanelPresentationForQml
{
    Q_GADGET
    QML_FOREIGN(IslandPanelPresentation)
    QML_NAMED_ELEMENT(IslandPanelPresentation)
    QML_UNCREATABLE("")
};
