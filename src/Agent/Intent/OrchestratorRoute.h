#pragma once

#include "Platform/Cases.h"

/// The way in which a turn is answered.
enum class OrchestratorRoute {
    NewProject,
    PlanningFast,
    Tools,
    TurboContent,
    SessionOverview,
    TravelAssist,
    Skill, ///< never chosen from an intent: a skill claims the turn before that
};
CASES(OrchestratorRoute, {NewProject, u"newProject"}, {PlanningFast, u"planningFast"}, {Tools, u"tools"},
      {TurboContent, u"turboContent"}, {SessionOverview, u"sessionOverview"}, {TravelAssist, u"travelAssist"},
      {Skill, u"skill"})
