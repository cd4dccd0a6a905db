#include "Dictation/Text/SnippetEntry.h"

#include "Dictation/Models/StoredUuid.h"
#include "Platform/Json.h"

using namespace Qt::StringLiterals;

std::optional<SnippetEntry> SnippetEntry::fromJson(const QJsonObject &object)
{
    SnippetEntry entry;
    const auto id = StoredUuid::read(object["id"_L1]);
    if (!id || !Json::read(object, "trigger"_L1, entry.trigger, "expansion"_L1, entry.expansion))
        return {};
    entry.id = *id;
    return entry;
}

QJsonObject SnippetEntry::toJson() const
{
    return {{"id"_L1, StoredUuid::text(id)}, {"trigger"_L1, trigger}, {"expansion"_L1, expansion}};
}
