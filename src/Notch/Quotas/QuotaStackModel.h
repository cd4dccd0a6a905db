#pragma once

#include "Notch/RecordsForQml.h"
#include "Platform/Published.h"
#include "Quota/QuotaLine.h"

RECORD_FOR_QML(QuotaLine, quotaLine)
RECORD_FOR_QML(QuotaRow, quotaRow)

/// The usage meters as the side column shows them.
class QuotaStackModel : public QObject
{
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(KeyedListModel *lines READ lines CONSTANT)
    /// Of a hidden meter, only the provider and its name are set.
    Q_PROPERTY(KeyedListModel *hidden READ hidden CONSTANT)
    /// Whether the island is open. While it is closed, rows are added and removed but not updated.
    PUBLISHED(bool, isShown, setIsShown)
    PUBLISHED(bool, hasContent, setHasContent)
    PUBLISHED(bool, isRefreshing, setIsRefreshing)
    PUBLISHED(bool, isChecking, setIsChecking) ///< there is no meter yet, but one may come
    PUBLISHED(bool, showWindows, setShowWindows)
    PUBLISHED(QString, age, setAge) ///< how long ago the last refresh was; empty before the first

public:
    QuotaStackModel();

    KeyedListModel *lines() { return &m_lines; }
    KeyedListModel *hidden() { return &m_hidden; }

private:
    void follow();

    KeyedListModel m_lines{this};
    KeyedListModel m_hidden{this};
    QStringList m_rows; ///< the ids of all rows, with an empty one between the shown and the hidden
};
