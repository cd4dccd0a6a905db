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
    /// Of each only the provider and its name.
    Q_PROPERTY(KeyedListModel *hidden READ hidden CONSTANT)
    /// The island is open. While it is shut, only new rows come and old ones go.
    PUBLISHED(bool, isShown, setIsShown)
    PUBLISHED(bool, hasContent, setHasContent)
    PUBLISHED(bool, isRefreshing, setIsRefreshing)
    PUBLISHED(bool, showWindows, setShowWindows)
    PUBLISHED(QString, age, setAge) ///< of the last refresh; empty before the first

public:
    QuotaStackModel();

    KeyedListModel *lines() { return &m_lines; }
    KeyedListModel *hidden() { return &m_hidden; }

private:
    void follow();

    KeyedListModel m_lines{this};
    KeyedListModel m_hidden{this};
    QStringList m_rows; ///< by id, the hidden ones behind an empty one
};
