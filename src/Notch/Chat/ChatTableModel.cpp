/*
 * Cuts the table into sections again when the table or the section size changes; while that size
 * is zero or less, the former sections stay.
 */
#include "Notch/Chat/ChatTableModel.h"

ChatTableModel::ChatTableModel()
{
    connect(this, &ChatTableModel::tableChanged, this, &ChatTableModel::cut);
    connect(this, &ChatTableModel::rowsEachChanged, this, &ChatTableModel::cut);
}

void ChatTableModel::cut()
{
    if (rowsEach() > 0)
        assign(table().parts(rowsEach()));
}

#include "moc_ChatTableModel.cpp"
