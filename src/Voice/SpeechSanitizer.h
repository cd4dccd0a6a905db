#pragma once

#include "Language/TurnAnswer.h"

/// An answer as plain text, and as words.
namespace SpeechSanitizer {

/// What a model wrote, without its labels and markdown. Lines, list markers and table pipes stay.
QString sanitizeForDisplay(const QString &reply);
/// What is said of an answer: whole sentences on one line, and not many.
QString sanitizeForSpeech(const TurnAnswer &answer);
/// Whoever has heard it has nothing more to read: no further sentence, no code, table or link.
bool saysAllOf(const TurnAnswer &answer);

/// Of any text.
QString stripMarkdownNoise(const QString &text);

/// As much markdown as is shown unless the user wants all of it, and a note if there is more.
QString cutForDisplay(const QString &text);

} // namespace SpeechSanitizer
