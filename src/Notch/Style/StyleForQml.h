/*
 * Registers two namespaces with QML under their own names, through wrappers, so that their headers
 * need no QML registration macros.
 */
#pragma once

#include "Island/IslandTheme.h"
#include "Island/Orb/ThinkingOrbState.h"

#include <QtQml/qqmlregistration.h>

namespace IslandThemesForQml {
Q_NAMESPACE
QML_FOREIGN_NAMESPACE(IslandThemes)
QML_NAMED_ELEMENT(IslandThemes)
} // namespace IslandThemesForQml

namespace ThinkingOrbStatesForQml {
Q_NAMESPACE
QML_FOREIGN_NAMESPACE(ThinkingOrbStates)
QML_NAMED_ELEMENT(ThinkingOrbStates)
} // namespace ThinkingOrbStatesForQml
