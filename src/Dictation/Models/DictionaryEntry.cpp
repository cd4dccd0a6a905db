#include "Dictation/Models/DictionaryEntry.h"

#include "Dictation/Models/StoredUuid.h"
#include "Platform/Json.h"

using namespace Qt::StringLiterals;

std::optional<DictionaryEntry> DictionaryEntry::fromJson(const QJsonObject &object)
{
    DictionaryEntry entry;
    const auto id = StoredUuid::read(object["id"_L1]);
    if (!id || !Json::read(object, "find"_L1, entry.find, "replace"_L1, entry.replace))
        return {};
    entry.id = *id;
    return entry;
}

QJsonObject DictionaryEntry::toJson() const
{
    return {{"id"_L1, StoredUuid::text(id)}, {"find"_L1, find}, {"replace"_L1, replace}};
}
