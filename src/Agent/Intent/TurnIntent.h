#pragma once

#include "Platform/Cases.h"

#include <QStringList>

#include <algorithm>
#include <set>

enum class IntentKind { DayRecap, NewProject, Planning, Content, Inventory, Action, Chat, LiveResearch, Travel };
CASES(IntentKind, {DayRecap, u"dayRecap"}, {NewProject, u"newProject"}, {Planning, u"planning"}, {Content, u"content"},
      {Inventory, u"inventory"}, {Action, u"action"}, {Chat, u"chat"}, {LiveResearch, u"liveResearch"},
      {Travel, u"travel"})

enum class ActionHint {
    OpenGrok,
    OpenAgent,
    OpenTerminal,
    OpenApp,
    OpenFinder,
    OpenPath,
    HandOff, ///< give work to a live agent, of whatever kind
    Screen,
    ArrangeTerminals,
    RunAgent,
    FileWrite,
    GenericOpen,
    Notes,
    Mail,
    Calendar,
    Travel,
};
CASES(ActionHint, {OpenGrok, u"openGrok"}, {OpenAgent, u"openAgent"}, {OpenTerminal, u"openTerminal"},
      {OpenApp, u"openApp"}, {OpenFinder, u"openFinder"}, {OpenPath, u"openPath"}, {HandOff, u"pasteCursor"},
      {Screen, u"screen"}, {ArrangeTerminals, u"arrangeTerminals"}, {RunAgent, u"runAgent"}, {FileWrite, u"fileWrite"},
      {GenericOpen, u"genericOpen"}, {Notes, u"notes"}, {Mail, u"mail"}, {Calendar, u"calendar"}, {Travel, u"travel"})

/// What the user's text asks of a turn.
struct TurnIntent
{
    std::set<IntentKind> kinds;
    QList<ActionHint> actions; ///< each once, in the order of detection
    std::optional<QString> projectCue;
    double confidence = 0.45;
    QStringList explicitTools; ///< of the catalog, named outright
    bool saysGoAhead = false; ///< "yes, do it": what was spoken of before, be it work for an agent or a note
    bool mayBeOthersText = false; ///< a long message, whose words choose tools but give no order
    bool mayActOnWindow = false; ///< the user may want something done in a window, or only an answer, or nothing

    bool operator==(const TurnIntent &) const = default;

    bool has(IntentKind kind) const { return kinds.contains(kind); }
    bool has(ActionHint action) const { return actions.contains(action); }
    bool asksForAction() const { return has(IntentKind::Action) || !actions.isEmpty() || !explicitTools.isEmpty(); }
    bool opensAgentOrTerminal() const;
    /// A copy that also asks for this.
    TurnIntent withAction(ActionHint action) const;

    QStringList kindLabels() const;
    QStringList actionLabels() const;
    /// The host's instructions for the system prompt of this turn.
    QString policyAddendum() const;
};
