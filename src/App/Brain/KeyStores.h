#pragma once

#include "App/Brain/KeyField.h"
#include "Settings/SettingsChoices.h"

/// Where each key field saves its key.
namespace KeyStores {

KeyField::Store openAI();
/// For a service whose key lies in a file.
KeyField::Store ofService(BrillhavenSettings::LLMProvider provider);
KeyField::Store nim();
KeyField::Store quennet();
KeyField::Store cursorCloud();

} // namespace KeyStores
