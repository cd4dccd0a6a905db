#include "App/PresentationState.h"

#include "moc_PresentationState.cpp"
