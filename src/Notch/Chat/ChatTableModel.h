#pragma once

#include "App/Lists/KeyedListModel.h"
#include "Island/Chat/ChatSection.h"
#include "Platform/Published.h"

#include <QtQml/qqmlregistration.h>

/// The rows of a table, in sections of `rowsEach` rows.
class ChatTableModel : public KeyedListModel
{
    Q_OBJECT
    QML_ELEMENT
    PUBLISHED(ChatSection, table, setTable)
    PUBLISHED(int, rowsEach, setRowsEach)

public:
    ChatTableModel();

private:
    void cut();
};
