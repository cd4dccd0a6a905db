#pragma once

#include "Settings/SettingsChoices.h"

#include <QQmlEngine>

/// Gives QML the enumerations of the settings.
namespace SettingsForQml {
Q_NAMESPACE
QML_FOREIGN_NAMESPACE(BrillhavenSettings)
QML_NAMED_ELEMENT(BrillhavenSettings)
} // namespace SettingsForQml
