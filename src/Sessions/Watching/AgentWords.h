#pragma once

#include <QString>

/// What an agent's last words tell about its work.
namespace AgentWords {

enum class CIResult { Unknown, Failed, Passed };

/// Whether it asks something without which it can't go on.
bool looksLikeUserBlockingQuestion(const QString &text);
/// "Which one?" if the options for it follow, one a line; the last line if none asks.
QString askingLine(const QString &text);
CIResult detectCI(const QString &text);

} // namespace AgentWords
