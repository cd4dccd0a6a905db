#pragma once

#include "App/Brain/KeyField.h"

/// What stands behind each key field.
namespace KeyStores {

KeyField::Store openAI();
KeyField::Store claude();
KeyField::Store nim();
KeyField::Store quennet();
KeyField::Store cursorCloud();

} // namespace KeyStores
