/*
 * Shows the stored snippets as rows and passes the user's edits to the shared `SnippetStore`. The
 * edits don't touch the rows themselves: the store's `entriesChanged` leads to `showEntries`,
 * which builds the rows anew.
 */
#include "App/Settings/Dictation/SnippetEditorPage.h"

#include "App/Settings/Dictation/ReplacementRow.h"
#include "Dictation/Text/SnippetStore.h"

using namespace Qt::StringLiterals;

SnippetEditorPage::SnippetEditorPage(AppState &app) : SettingsPage(app)
{
    connect(&SnippetStore::shared(), &SnippetStore::entriesChanged, this, &SnippetEditorPage::showEntries);
    // The signal tells only of later changes, so the first rows are filled in here.
    showEntries();
}

QString SnippetEditorPage::caption() const
{
    const bool isEmpty = SnippetStore::shared().entries().isEmpty();
    return isEmpty ? u"No snippets yet — e.g. trigger “sig” → your email sign-off."_s : QString();
}

void SnippetEditorPage::add(const QString &trigger, const QString &expansion)
{
    SnippetStore::shared().add(trigger, expansion);
}

void SnippetEditorPage::remove(const QString &id)
{
    SnippetStore &store = SnippetStore::shared();
    QList<SnippetEntry> entries = store.entries();
    // The row carries its id as text, so it is parsed back before the comparison. An id that no
    // entry has leaves the list as it was.
    entries.removeIf([id = QUuid::fromString(id)](const SnippetEntry &entry) { return entry.id == id; });
    store.setEntries(entries);
    store.save();
}

void SnippetEditorPage::showEntries()
{
    QList<ReplacementRow> rows;
    for (const auto &[id, trigger, expansion] : SnippetStore::shared().entries())
        rows << ReplacementRow::make(id, trigger, expansion);
    m_rows.assign(rows);
    Q_EMIT changed();
}

#include "moc_SnippetEditorPage.cpp"
