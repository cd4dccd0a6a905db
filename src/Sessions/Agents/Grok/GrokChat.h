#pragma once

#include "Sessions/Discovery/DiscoveryCaches.h"

/// The conversation of a session of Grok or OpenGrok, as a card shows it. An empty text is nothing to show.
namespace GrokChat {

/// The last four lines.
TranscriptTail parseGrokChatHistoryUncached(const QString &path);

/// The command that the last line calls for; empty if it calls for none, or for several things.
QString calledCommand(const QString &path);

/// Without what the tool adds for the model.
QString sanitizeGrokDisplayText(const QString &text, qsizetype maxChars);

/// What the session is about: its title, else what the user said last.
QString topic(const QString &title, const QList<SessionChatMessage> &messages);
std::optional<QString> grokSubtitle(const QString &title, const QList<SessionChatMessage> &messages);

} // namespace GrokChat
