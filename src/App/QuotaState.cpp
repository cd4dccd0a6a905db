#include "App/QuotaState.h"

#include "moc_QuotaState.cpp"
