#pragma once

#include "Language/TurnAnswer.h"

/// An answer as plain text, and as words.
namespace SpeechSanitizer {

/// What a model wrote, without its labels and markdown. Lines, list markers and table pipes stay.
QString sanitizeForDisplay(const QString &reply);
/// What is said of an answer: whole sentences on one line, and not many.
QString sanitizeForSpeech(const TurnAnswer &answer);
/// Whether the spoken form holds all that the answer shows: there is no further sentence, code, table or link to read.
bool saysAllOf(const TurnAnswer &answer);

/// Any text without its markdown.
QString stripMarkdownNoise(const QString &text);

/// As much markdown as is shown unless the user wants all of it, and a note if there is more.
QString cutForDisplay(const QString &text);

} // namespace SpeechSanitizer
