#pragma once

#include <QStringList>

#include <optional>

/// Greetings and closing phrases, as a recognizer spells them.
namespace WakePhraseUtil {

/// The form in which phrases are compared: "Hey, Vessa!" and "HeyVessa" both become "hey vessel".
QString normalize(const QString &text);

/// The phrases between commas, semicolons and line feeds, trimmed.
QStringList parsePhraseList(const QString &text);

const QStringList &builtInSleepPhrases();
/// The closing phrase, a built-in one or one of `phrases`, that a short utterance holds; as it is listed.
std::optional<QString> sleepMatch(const QString &text, const QStringList &phrases);

/// All the ways in which the wake phrases may stand at the start of a transcript, longest first.
QStringList expandedPhrases(const QStringList &phrases);

} // namespace WakePhraseUtil
