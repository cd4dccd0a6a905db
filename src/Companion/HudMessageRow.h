#pragma once

#include "Language/Markdown/GrowingAnswer.h"
#include "Platform/Field.h"

#include <QHash>

struct HudMessageRow;
struct OrchestratorChatMessage;

/// The plain texts of the answers in the bubble. An answer that is still being written is not read from its start
/// again.
class HudAnswerTexts
{
public:
    QString of(const OrchestratorChatMessage &line);
    void keepOnly(const QList<HudMessageRow> &rows);

private:
    struct Known
    {
        QString written;
        QString plain;
        GrowingAnswer blocks;
    };

    QHash<QString, Known> m_known;
};

/// A line of the chat as the companion's bubble shows it.
struct HudMessageRow
{
    Q_GADGET
    FIELD(QString, id)
    FIELD(QString, speaker) ///< empty for the user
    FIELD(QString, text)
    FIELD(bool, isThinking) ///< the reply has no words yet

public:
    /// The last few lines, and one for a reply that is still to begin.
    static QList<HudMessageRow> tailOf(const QList<OrchestratorChatMessage> &chat, bool isBusy,
                                       const QString &personaName, HudAnswerTexts &texts);

    bool operator==(const HudMessageRow &) const = default;
};
