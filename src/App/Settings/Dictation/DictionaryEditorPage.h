#pragma once

#include "App/Lists/KeyedListModel.h"
#include "App/Settings/SettingsPage.h"

/// The editor of the user's dictionary.
class DictionaryEditorPage : public SettingsPage
{
    Q_OBJECT
    /// A list of `ReplacementRow`.
    Q_PROPERTY(KeyedListModel *rows READ rows CONSTANT)
    /// Stands below the rows; mostly empty.
    SHOWN(QString, caption)

public:
    explicit DictionaryEditorPage(AppState &app);

    KeyedListModel *rows() { return &m_rows; }
    /// Returns why the pair is refused; empty if it was added.
    Q_INVOKABLE QString add(const QString &find, const QString &replace);
    Q_INVOKABLE void remove(const QString &id);

private:
    void showEntries();

    KeyedListModel m_rows{this};
};
