#include "App/HealthState.h"

#include "moc_HealthState.cpp"
