/*
 * Brings the rows to a new list by steps that a view can follow. Rows whose key is gone are
 * removed first, then each new row is put in its place from top to bottom, and what remains at the
 * end is dropped. Every change of `m_rows` stands between the begin and end calls of its kind.
 */
#include "App/Lists/KeyedListModel.h"

#include <QSet>

void KeyedListModel::setRows(const QList<Row> &rows)
{
    const int before = count();
    removeAllBut(rows);
    for (int position = 0; position < rows.size(); ++position)
        place(rows[position], position);
    remove(int(rows.size()), count() - 1); // rows left over because their key was there twice
    if (count() != before)
        Q_EMIT countChanged();
}

void KeyedListModel::removeAllBut(const QList<Row> &rows)
{
    QSet<QString> kept;
    kept.reserve(rows.size());
    for (const Row &row : rows)
        kept << row.key;
    // Goes from the end, so a removal doesn't shift rows still to be checked, and takes neighbours
    // as one range: of a, b, c, d with only a kept, `first` falls from 4 to 1 and rows 1 to 3 go
    // at once.
    for (int last = count() - 1; last >= 0;) {
        int first = last + 1;
        while (first > 0 && !kept.contains(m_rows[first - 1].key))
            --first;
        remove(first, last);
        last = first - 2;
    }
}

void KeyedListModel::remove(int first, int last)
{
    if (first > last)
        return;
    beginRemoveRows({}, first, last);
    m_rows.remove(first, last - first + 1);
    endRemoveRows();
}

/// The rows before `position` are in their places already.
void KeyedListModel::place(const Row &row, int position)
{
    const int present = find(row.key, position);
    if (present < 0) {
        beginInsertRows({}, position, position);
        m_rows.insert(position, row);
        endInsertRows();
        return;
    }
    // The row can only come from further down, since the search began at `position`.
    if (present != position) {
        beginMoveRows({}, present, present, {}, position);
        m_rows.move(present, position);
        endMoveRows();
    }
    if (m_rows[position].item != row.item) {
        m_rows[position].item = row.item;
        Q_EMIT dataChanged(index(position), index(position), {ItemRole});
    }
}

int KeyedListModel::find(const QString &key, int from) const
{
    for (int position = from; position < count(); ++position) {
        if (m_rows[position].key == key)
            return position;
    }
    return -1;
}

int KeyedListModel::rowCount(const QModelIndex &parent) const
{
    return parent.isValid() ? 0 : count();
}

QVariant KeyedListModel::data(const QModelIndex &index, int role) const
{
    // `value` gives an empty row for an index out of range.
    const Row row = m_rows.value(index.row());
    if (role == KeyRole)
        return row.key;
    return role == ItemRole ? row.item : QVariant();
}

QHash<int, QByteArray> KeyedListModel::roleNames() const
{
    return {{ItemRole, "item"}, {KeyRole, "key"}};
}

#include "moc_KeyedListModel.cpp"
