#pragma once

#include "Agent/OrchestratorChatMessage.h"
#include "App/Lists/KeyedListModel.h"
#include "Language/Markdown/GrowingAnswer.h"
#include "Platform/Published.h"

#include <QtQml/qqmlregistration.h>

/// The sections of a reply. While it streams, its pieces are read in batches; so is a long one that comes whole.
class ChatBodyModel : public KeyedListModel
{
    Q_OBJECT
    QML_ELEMENT
    PUBLISHED(OrchestratorChatMessage, message, setMessage)
    PUBLISHED(bool, isSelected, setIsSelected) ///< all of it, over texts and tables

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
