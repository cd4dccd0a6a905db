#pragma once

#include "Agent/Intent/OrchestratorRoute.h"

#include <QStringList>

/// How one turn was classified, routed and answered.
struct OrchestratorTrace
{
    OrchestratorRoute route = OrchestratorRoute::Tools;
    QStringList kinds;
    QStringList actions;
    bool superFast = false;
    bool thinHotBrief = false;
    QStringList toolsUsed;
    QString engine;
    qint64 ms = 0;
    QString sttPreview; ///< the user's text
    bool fromVoice = false;
    double confidence = 0;
    QString macActions;
    bool missedHands = false;
    QString skillId = QStringLiteral("-");
    QString skillHands = QStringLiteral("-");

    bool operator==(const OrchestratorTrace &) const = default;

    QString line() const;
    /// Appends the line to its log file in the background, and prints it without the user's words.
    static void emit(const OrchestratorTrace &trace);
};
