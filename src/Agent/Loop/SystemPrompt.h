#pragma once

#include "Settings/SettingsChoices.h"

#include <QJsonArray>
#include <QSet>

#include <optional>

namespace RivuderoToolLoop {

struct PreparedPrompt
{
    QString prompt;
    QString notes; ///< what is true of this turn only; they belong to its question
    QJsonArray tools;
    bool isApple = false;
};

/// The tools of that set that may run in a turn; none or an empty set allows every tool.
QJsonArray offeredTools(const std::optional<QSet<QString>> &allowedToolNames);

/// What the brain is told and offered in every round of a turn.
PreparedPrompt prepareSystemPrompt(const QString &liveContext, const QString &policyAddendum,
                                   const std::optional<QSet<QString>> &allowedToolNames,
                                   BrillhavenSettings::LLMProvider provider);

/// The "SPEAK:" line of a reply's format, by the length that the user wants to hear.
QString spokenLengthLine();

} // namespace RivuderoToolLoop
