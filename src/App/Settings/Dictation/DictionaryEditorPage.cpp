#include "App/Settings/Dictation/DictionaryEditorPage.h"

#include "App/Settings/Dictation/ReplacementRow.h"
#include "Dictation/Text/DictionaryStore.h"

using namespace Qt::StringLiterals;

static constexpr qsizetype mostRows = 40;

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
    return count > mostRows ? u"+%1 more"_s.arg(count - mostRows) : QString();
}

void DictionaryEditorPage::add(const QString &find, const QString &replace)
{
    DictionaryStore::shared().add(find, replace);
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
    for (const auto &[id, find, replace] : DictionaryStore::shared().entries().mid(0, mostRows))
        rows << ReplacementRow::make(id, u'“' + find + u'”', u'“' + replace + u'”');
    m_rows.assign(rows);
    Q_EMIT changed();
}

#include "moc_DictionaryEditorPage.cpp"
