#pragma once

#include "App/KeyedListModel.h"
#include "Island/Chat/ChatSection.h"

#include <QtQml/qqmlregistration.h>

/// The rows of one table, the header first.
class ChatTableModel : public KeyedListModel
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(ChatSection table READ table WRITE setTable NOTIFY tableChanged)

public:
    ChatSection table() const { return m_table; }
    void setTable(const ChatSection &table);
    Q_SIGNAL void tableChanged();

private:
    ChatSection m_table;
};
