#pragma once

#include "App/Lists/KeyedListModel.h"
#include "App/Settings/SettingsPage.h"

/// The editor of the user's snippets.
class SnippetEditorPage : public SettingsPage
{
    Q_OBJECT
    /// A list of `ReplacementRow`.
    Q_PROPERTY(KeyedListModel *rows READ rows CONSTANT)
    /// Stands below the rows; mostly empty.
    SHOWN(QString, caption)

public:
    explicit SnippetEditorPage(AppState &app);

    KeyedListModel *rows() { return &m_rows; }
    Q_INVOKABLE void add(const QString &trigger, const QString &expansion);
    Q_INVOKABLE void remove(const QString &id);

private:
    void showEntries();

    KeyedListModel m_rows{this};
};
