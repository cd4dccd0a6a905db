#pragma once

#include <QStringList>

/// Greetings and closing phrases, as a recognizer spells them.
namespace WakePhraseUtil {

/// The form in which phrases are compared: "Hey, Vessa!" and "HeyVessa" both become "hey vessel".
QString normalize(const QString &text);

/// The phrases between commas, semicolons and line feeds, trimmed.
QStringList parsePhraseList(const QString &text);

} // namespace WakePhraseUtil
