#include "Notch/Chat/ChatTableModel.h"

void ChatTableModel::setTable(const ChatSection &table)
{
    m_table = table;
    assign(table.rows());
    Q_EMIT tableChanged();
}

#include "moc_ChatTableModel.cpp"
