#pragma once

#include "App/KeyedListModel.h"
#include "App/Records/OrchestratorChatMessage.h"
#include "Platform/Published.h"

#include <QtQml/qqmlregistration.h>

/// The sections of a reply. While it streams, its pieces are read in batches.
class ChatBodyModel : public KeyedListModel
{
    Q_OBJECT
    QML_ELEMENT
    PUBLISHED(OrchestratorChatMessage, message, setMessage)

public:
    ChatBodyModel();

private:
    void read();

    QString m_readText;
    bool m_isResting = false;
};
