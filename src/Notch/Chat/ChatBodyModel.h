#pragma once

#include "Agent/OrchestratorChatMessage.h"
#include "App/Lists/KeyedListModel.h"
#include "Language/Markdown/GrowingAnswer.h"
#include "Platform/Published.h"

#include <QtQml/qqmlregistration.h>

/// The sections of a reply. A reply that streams, or a long one that comes whole, is read in batches.
class ChatBodyModel : public KeyedListModel
{
    Q_OBJECT
    QML_ELEMENT
    PUBLISHED(OrchestratorChatMessage, message, setMessage)
    PUBLISHED(bool, isSelected, setIsSelected) ///< the whole reply is selected, over texts and tables

public:
    ChatBodyModel();

    Q_INVOKABLE void copy() const;

private:
    void read();

    TurnAnswer m_answer;
    QString m_text;
    GrowingAnswer m_blocks;
    qsizetype m_shownLength = 0;
    bool m_isResting = false;
};
