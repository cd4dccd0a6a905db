#include "App/ChatState.h"

#include "moc_ChatState.cpp"
