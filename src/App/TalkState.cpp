#include "App/TalkState.h"

#include "moc_TalkState.cpp"
