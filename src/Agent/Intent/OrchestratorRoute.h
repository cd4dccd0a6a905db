#pragma once

#include "Platform/Cases.h"

/// The way in which a turn is answered.
enum class OrchestratorRoute {
    DayRecap,
    NewProject,
    PlanningFast,
    Tools,
    TurboContent,
    GroundedContent,
    SessionOverview,
    TravelAssist,
    Skill, ///< never chosen from an intent: a skill claims the turn before that
};
CASES(OrchestratorRoute, {DayRecap, u"dayRecap"}, {NewProject, u"newProject"}, {PlanningFast, u"planningFast"},
      {Tools, u"tools"}, {TurboContent, u"turboContent"}, {GroundedContent, u"groundedContent"},
      {SessionOverview, u"sessionOverview"}, {TravelAssist, u"travelAssist"}, {Skill, u"skill"})
