#include "App/MailState.h"

#include "moc_MailState.cpp"
