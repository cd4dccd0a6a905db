#pragma once

#include "App/Lists/KeyedListModel.h"
#include "App/Settings/SettingsPage.h"

/// The editor of the user's dictionary.
class DictionaryEditorPage : public SettingsPage
{
    Q_OBJECT
    /// Of `ReplacementRow`.
    Q_PROPERTY(KeyedListModel *rows READ rows CONSTANT)
    /// What stands below the rows, if anything.
    SHOWN(QString, caption)

public:
    explicit DictionaryEditorPage(AppState &app);

    KeyedListModel *rows() { return &m_rows; }
    /// Answers with the reason if it refuses the pair.
    Q_INVOKABLE QString add(const QString &find, const QString &replace);
    Q_INVOKABLE void remove(const QString &id);

private:
    void showEntries();

    KeyedListModel m_rows{this};
};
