#include "App/SessionsState.h"

#include "moc_SessionsState.cpp"
