#pragma once

#include "Language/TurnAnswer.h"

#include <QCoroTask>
#include <QStringList>

#include <functional>
#include <optional>
#include <stop_token>

/// Speaks a reply clause by clause: with the chosen service, else with the other one, else with the system's voice.
namespace StreamingTTS {

struct Request
{
    QString text;
    std::optional<QString> voice = {}; ///< a voice of OpenAI's, in place of the configured one
    std::function<void(float level)> onLevel = {};
    std::function<void(const QString &line)> onStatus = {};
};

/// What is said of an answer, clause by clause.
QStringList clausesOf(const TurnAnswer &answer);

/// Ends when all has been heard. A stop silences it at once, and no callback runs after that; the task then ends from
/// the event loop. The result is a sentence if the text could not be heard. `onStatus` has had it too, so a caller
/// should not replace it by a status line of its own.
QCoro::Task<std::optional<QString>> speak(Request request, std::stop_token stop);

} // namespace StreamingTTS
