#include "Settings/SettingsChoices.h"

#include "moc_SettingsChoices.cpp"
