#include "App/Settings/SettingsChoice.h"

#include "moc_SettingsChoice.cpp"
