#pragma once

#include "Dictation/Text/SnippetEntry.h"
#include "Dictation/Text/StoredList.h"

#include <QObject>

/// The user's snippets. For the main thread only.
class SnippetStore : public QObject
{
    Q_OBJECT

public:
    /// The first call begins to read the file; make it at start-up, and no dictation will wait for that.
    static SnippetStore &shared();
    SnippetStore();
    explicit SnippetStore(const QString &path);

    const QList<SnippetEntry> &entries() const { return m_list.entries(); }
    /// Reaches the file only with `save`.
    void setEntries(QList<SnippetEntry> entries);
    Q_SIGNAL void entriesChanged();

    /// The expansion of the first snippet whose trigger is the whole text, in whatever case.
    std::optional<QString> expand(const QString &text) const;
    /// A known trigger gets the new expansion. Nothing happens if one of the two is blank.
    void add(const QString &trigger, const QString &expansion);
    void save() { m_list.save(); }
    /// Returns when the file is written.
    void flush() { m_list.flush(); }

private:
    StoredList<SnippetEntry> m_list;
};
