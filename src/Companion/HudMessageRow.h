#pragma once

#include "Platform/Field.h"

struct OrchestratorChatMessage;

/// A line of the chat as the companion's bubble shows it.
struct HudMessageRow
{
    Q_GADGET
    FIELD(QString, id)
    FIELD(QString, speaker) ///< empty for the user
    FIELD(QString, text)
    FIELD(bool, isThinking) ///< it has no words yet

public:
    /// The last few lines, and one for a reply that is still to begin.
    static QList<HudMessageRow> tailOf(const QList<OrchestratorChatMessage> &chat, bool isBusy,
                                       const QString &personaName);

    bool operator==(const HudMessageRow &) const = default;
};
