#include "Dictation/Text/DictionaryStore.h"

#include "Dictation/Text/DictionaryPairPolicy.h"
#include "Dictation/Text/Tables/DictionaryWords.h"
#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using Entries = QList<DictionaryEntry>;

static Entries::iterator entryWithFind(Entries &entries, QStringView find)
{
    return std::ranges::find_if(
        entries, [find](const auto &entry) { return entry.find.compare(find, Qt::CaseInsensitive) == 0; });
}

static void ensureProductDictionarySeeded(Entries &entries)
{
    entries.removeIf(
        [](const DictionaryEntry &entry) { return DictionaryPairPolicy::isBlocked(entry.find, entry.replace); });
    for (const auto &[find, replace] : DictionaryWords::productSeed) {
        if (entryWithFind(entries, find) == entries.end())
            entries << DictionaryEntry{QUuid::createUuid(), find.toString(), replace.toString()};
    }
}

/// Retired finds go only here: in our own file they are the user's choice.
static Entries legacyEntries(const QString &supportFolder)
{
    Entries entries = JsonFile::load<Entries>(supportFolder + "/Tarrowind/dictionary.json"_L1).value_or(Entries());
    entries.removeIf([](const DictionaryEntry &entry) {
        return Text::isAmong(entry.find.toLower(), DictionaryWords::retiredProductFinds);
    });
    return entries;
}

static StoredList<DictionaryEntry> load(const QString &supportFolder)
{
    return {supportFolder + "/Brillhaven/dictionary.json"_L1, [supportFolder](const QString &path) {
                const Entries stored = JsonFile::load<Entries>(path).value_or(Entries());
                Entries entries = stored.isEmpty() ? legacyEntries(supportFolder) : stored;
                ensureProductDictionarySeeded(entries);
                return StoredList<DictionaryEntry>::Loaded{.entries = entries, .needsSaving = entries != stored};
            }};
}

DictionaryStore &DictionaryStore::shared()
{
    return Platform::current().shared<DictionaryStore>();
}

DictionaryStore::DictionaryStore() : m_list(load(BrillhavenAppSupport::applicationSupportDirectory())) {}

void DictionaryStore::setEntries(Entries entries)
{
    m_list.setEntries(std::move(entries));
    m_rules.reset();
    Q_EMIT entriesChanged();
}

QString DictionaryStore::apply(const QString &text) const
{
    if (!m_rules)
        m_rules.emplace(entries());
    return m_rules->apply(text);
}

void DictionaryStore::add(const QString &find, const QString &replace)
{
    const DictionaryEntry pair{QUuid::createUuid(), find.trimmed(), replace.trimmed()};
    const auto isSame = [&](const DictionaryEntry &entry) {
        return entry.replace == pair.replace && entry.find.compare(pair.find, Qt::CaseInsensitive) == 0;
    };
    if (DictionaryPairPolicy::isBlocked(pair.find, pair.replace) || std::ranges::any_of(entries(), isSame))
        return;

    Entries list = entries();
    if (const auto known = entryWithFind(list, pair.find); known == list.end()) {
        list << pair;
    } else {
        known->replace = pair.replace;
        // With the case of the stored find, the pair may be one that is never applied and goes at the next start.
        if (DictionaryPairPolicy::isBlocked(known->find, known->replace))
            known->find = pair.find;
    }
    setEntries(std::move(list));
    save();
}

#include "moc_DictionaryStore.cpp"
