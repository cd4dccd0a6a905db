/*
 * Lists the dictionary's entries as rows and adds or removes pairs in the shared DictionaryStore.
 * Adding and removing do not touch the rows; the store's entriesChanged signal leads to
 * showEntries, which rebuilds them. Long lists are cut, and the caption counts what was left out.
 */
#include "App/Settings/Dictation/DictionaryEditorPage.h"

#include "App/Settings/Dictation/ReplacementRow.h"
#include "Dictation/Text/DictionaryPairPolicy.h"
#include "Dictation/Text/DictionaryStore.h"

using namespace Qt::StringLiterals;

static constexpr qsizetype mostOwnRows = 40;

/// All pairs that came with the program, and the latest ones of the user.
static QList<DictionaryEntry> listed(const QList<DictionaryEntry> &entries)
{
    QList<DictionaryEntry> rows;
    qsizetype ownRows = 0;
    // Walks from the last entry back and prepends, which keeps the stored order. Of 45 own pairs
    // the last 40 stay. Product pairs end the condition early and so do not use up the limit.
    for (auto entry = entries.crbegin(); entry != entries.crend(); ++entry) {
        if (DictionaryPairPolicy::isProductPair(entry->find, entry->replace) || ++ownRows <= mostOwnRows)
            rows.prepend(*entry);
    }
    return rows;
}

DictionaryEditorPage::DictionaryEditorPage(AppState &app) : SettingsPage(app)
{
    connect(&DictionaryStore::shared(), &DictionaryStore::entriesChanged, this, &DictionaryEditorPage::showEntries);
    showEntries();
}

QString DictionaryEditorPage::caption() const
{
    const qsizetype count = DictionaryStore::shared().entries().size();
    if (count == 0)
        return u"No entries yet — add a spoken find and the text it should become."_s;
    // With 3 product pairs and 45 own ones, 48 less 43 rows gives "+5 more".
    const qsizetype unlisted = count - m_rows.count();
    return unlisted > 0 ? u"+%1 more"_s.arg(unlisted) : QString();
}

QString DictionaryEditorPage::add(const QString &find, const QString &replace)
{
    if (DictionaryPairPolicy::isBlocked(find, replace))
        return u"Not added: “%1” → “%2” would spoil ordinary dictations"_s.arg(find.trimmed(), replace.trimmed());
    DictionaryStore::shared().add(find, replace);
    return {};
}

void DictionaryEditorPage::remove(const QString &id)
{
    DictionaryStore &store = DictionaryStore::shared();
    QList<DictionaryEntry> entries = store.entries();
    entries.removeIf([id = QUuid::fromString(id)](const DictionaryEntry &entry) { return entry.id == id; });
    store.setEntries(entries);
    store.save();
}

void DictionaryEditorPage::showEntries()
{
    QList<ReplacementRow> rows;
    for (const auto &[id, find, replace] : listed(DictionaryStore::shared().entries()))
        rows << ReplacementRow::make(id, u'“' + find + u'”', u'“' + replace + u'”');
    // The rows come before the signal, because caption() counts them.
    m_rows.assign(rows);
    Q_EMIT changed();
}

#include "moc_DictionaryEditorPage.cpp"
