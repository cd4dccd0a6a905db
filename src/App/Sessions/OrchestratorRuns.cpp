#include "App/Sessions/OrchestratorRuns.h"

#include "moc_OrchestratorRuns.cpp"
