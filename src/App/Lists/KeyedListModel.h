#pragma once

#include <QAbstractListModel>

/// A list that changes in place, for views: rows are inserted, moved, updated and removed by their `id`, and never
/// reset, so a field being edited or a reply being streamed keeps its delegate.
/// A delegate gets its record as `item` and the id, as a text, as `key`.
class KeyedListModel : public QAbstractListModel
{
    Q_OBJECT
    Q_PROPERTY(int count READ count NOTIFY countChanged)

public:
    enum Role { ItemRole = Qt::UserRole, KeyRole };
    struct Row
    {
        QString key;
        QVariant item;
    };

    using QAbstractListModel::QAbstractListModel;

    /// A record has an `id` and can be compared with `==`.
    template<typename Record>
    void assign(const QList<Record> &records)
    {
        QList<Row> rows;
        rows.reserve(records.size());
        for (const Record &record : records)
            rows << Row{QVariant::fromValue(record.id).toString(), QVariant::fromValue(record)};
        setRows(rows);
    }
    void setRows(const QList<Row> &rows);

    int count() const { return int(m_rows.size()); }
    Q_SIGNAL void countChanged();
    /// -1 if no row has that key.
    Q_INVOKABLE int indexOf(const QString &key) const { return find(key, 0); }

    int rowCount(const QModelIndex &parent = {}) const override;
    QVariant data(const QModelIndex &index, int role) const override;
    QHash<int, QByteArray> roleNames() const override;

private:
    int find(const QString &key, int from) const;
    void removeAllBut(const QList<Row> &rows);
    void remove(int first, int last);
    void place(const Row &row, int position);

    QList<Row> m_rows;
};
