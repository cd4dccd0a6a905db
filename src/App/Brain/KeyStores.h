#pragma once

#include "App/Brain/KeyField.h"
#include "Settings/SettingsChoices.h"

/// What stands behind each key field.
namespace KeyStores {

KeyField::Store openAI();
/// Of one whose key lies in a file.
KeyField::Store ofService(BrillhavenSettings::LLMProvider provider);
KeyField::Store nim();
KeyField::Store quennet();
KeyField::Store cursorCloud();

} // namespace KeyStores
