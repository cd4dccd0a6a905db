#include "Dictation/Text/SnippetStore.h"

#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenAppSupport.h"

using namespace Qt::StringLiterals;
using Entries = QList<SnippetEntry>;

static StoredList<SnippetEntry>::Loaded load(const QString &path)
{
    return {JsonFile::load<Entries>(path).value_or(Entries())};
}

static auto hasTrigger(const QString &trigger)
{
    return [trigger](const SnippetEntry &entry) { return entry.trigger.compare(trigger, Qt::CaseInsensitive) == 0; };
}

SnippetStore &SnippetStore::shared()
{
    return Platform::current().shared<SnippetStore>();
}

SnippetStore::SnippetStore()
    : SnippetStore(BrillhavenAppSupport::applicationSupportDirectory() + "/Brillhaven/snippets.json"_L1)
{
}

SnippetStore::SnippetStore(const QString &path) : m_list(u"Snippets"_s, path, load) {}

void SnippetStore::setEntries(Entries entries)
{
    m_list.setEntries(std::move(entries));
    Q_EMIT entriesChanged();
}

std::optional<QString> SnippetStore::expand(const QString &text) const
{
    const QString spoken = text.trimmed();
    const auto found = std::ranges::find_if(entries(), hasTrigger(spoken));
    if (spoken.isEmpty() || found == entries().end())
        return {};
    return found->expansion;
}

void SnippetStore::add(const QString &trigger, const QString &expansion)
{
    const QString trimmed = trigger.trimmed();
    if (trimmed.isEmpty() || expansion.trimmed().isEmpty())
        return;
    Entries list = entries();
    if (const auto known = std::ranges::find_if(list, hasTrigger(trimmed)); known != list.end())
        known->expansion = expansion;
    else
        list << SnippetEntry{QUuid::createUuid(), trimmed, expansion};
    setEntries(std::move(list));
    save();
}

#include "moc_SnippetStore.cpp"
