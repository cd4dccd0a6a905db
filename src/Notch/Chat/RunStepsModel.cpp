/*
 * Shows the agents of the current session tracker and follows its changes; without a tracker, the
 * last steps stay.
 */
#include "Notch/Chat/RunStepsModel.h"

#include "Notch/AppForQml.h"

RunStepsModel::RunStepsModel()
{
    connect(AppForQml::state->delegation(), &DelegationState::sessionTrackerChanged, this, &RunStepsModel::follow);
    follow();
}

void RunStepsModel::follow()
{
    if (const auto &run = AppForQml::state->delegation()->sessionTracker())
        assign(run->agents());
}

#include "moc_RunStepsModel.cpp"
