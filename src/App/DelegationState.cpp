#include "App/DelegationState.h"

#include "moc_DelegationState.cpp"
