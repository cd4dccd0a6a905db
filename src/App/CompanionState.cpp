#include "App/CompanionState.h"

#include "moc_CompanionState.cpp"
