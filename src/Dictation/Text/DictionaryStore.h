#pragma once

#include "Dictation/Text/DictionaryRules.h"
#include "Dictation/Text/StoredList.h"

#include <QObject>

/// The user's corrections of what recognisers get wrong again and again. For the main thread only.
class DictionaryStore : public QObject
{
    Q_OBJECT

public:
    /// The first call begins to read the file; make it at start-up, and no dictation will wait for that.
    static DictionaryStore &shared();
    DictionaryStore();

    const QList<DictionaryEntry> &entries() const { return m_list.entries(); }
    /// Reaches the file only with `save`.
    void setEntries(QList<DictionaryEntry> entries);
    Q_SIGNAL void entriesChanged();

    QString apply(const QString &text) const;
    /// A known find gets the new replacement. A refused pair is dropped without a word.
    void add(const QString &find, const QString &replace);
    void save() { m_list.save(); }
    /// Returns when the file is written.
    void flush() { m_list.flush(); }

private:
    StoredList<DictionaryEntry> m_list;
    mutable std::optional<DictionaryRules> m_rules;
};
