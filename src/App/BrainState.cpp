#include "App/BrainState.h"

#include "moc_BrainState.cpp"
