#include "App/Presence/Presence.h"

#include "moc_Presence.cpp"
