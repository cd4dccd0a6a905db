#include "App/Delegation/DelegationState.h"

#include "moc_DelegationState.cpp"
