#pragma once

#include <QDateTime>
#include <QStringList>

#include <optional>

/// Whether what the user said ends the talk instead of reaching the assistant.
namespace SleepCommandPolicy {

struct Decision
{
    QString matched;
    QString raw; ///< the utterance, trimmed
};

std::optional<Decision> evaluate(const QString &text, const QStringList &phrases, bool voiceLive,
                                 const QDateTime &sleepArmedAfter, const QDateTime &now,
                                 const QString &assistantName = {});

} // namespace SleepCommandPolicy
