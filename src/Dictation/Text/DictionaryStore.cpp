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

static bool isFormerSeed(const DictionaryEntry &entry)
{
    return std::ranges::any_of(DictionaryWords::formerSeed, [&entry](const DictionaryWords::Pair &former) {
        return former.find == entry.find && former.replace == entry.replace;
    });
}

static Entries withoutBlocked(Entries entries)
{
    entries.removeIf(
        [](const DictionaryEntry &entry) { return DictionaryPairPolicy::isBlocked(entry.find, entry.replace); });
    return entries;
}

/// The entries without those of earlier versions, unless one has a better replacement now.
static Entries updated(Entries entries)
{
    for (DictionaryEntry &entry : entries) {
        const auto now = std::ranges::find(DictionaryWords::productSeed, entry.find, &DictionaryWords::Pair::find);
        if (isFormerSeed(entry) && now != std::end(DictionaryWords::productSeed))
            entry.replace = now->replace.toString();
    }
    entries.removeIf(isFormerSeed);
    return withoutBlocked(std::move(entries));
}

static Entries withProductSeed(Entries entries)
{
    for (const auto &[find, replace] : DictionaryWords::productSeed) {
        if (entryWithFind(entries, find) == entries.end())
            entries << DictionaryEntry{QUuid::createUuid(), find.toString(), replace.toString()};
    }
    return entries;
}

/// The retired finds and seeds of the former program's file go. In Brillhaven's own file, the same are the user's choice.
static Entries legacyEntries(const QString &supportFolder)
{
    Entries entries = JsonFile::load<Entries>(supportFolder + "/Tarrowind/dictionary.json"_L1).value_or(Entries());
    entries.removeIf([](const DictionaryEntry &entry) {
        return Text::isAmong(entry.find.toLower(), DictionaryWords::retiredProductFinds);
    });
    return entries;
}

/// Only a new dictionary gets the product's words: what the user has deleted stays deleted.
static StoredList<DictionaryEntry> load(const QString &supportFolder)
{
    return {u"Words of the dictionary"_s, supportFolder + "/Brillhaven/dictionary.json"_L1,
            [supportFolder](const QString &path) {
                const auto stored = JsonFile::load<Entries>(path);
                const Entries entries =
                    stored ? withoutBlocked(*stored) : withProductSeed(updated(legacyEntries(supportFolder)));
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
        // With the letter case of the stored find, the pair may be a blocked one, which is never applied and goes at
        // the next start.
        if (DictionaryPairPolicy::isBlocked(known->find, known->replace))
            known->find = pair.find;
    }
    setEntries(std::move(list));
    save();
}

#include "moc_DictionaryStore.cpp"
