#include "Dictation/Models/DictationEntry.h"

#include "Dictation/Models/StoredUuid.h"
#include "Platform/Json.h"

using namespace Qt::StringLiterals;

std::optional<DictationEntry> DictationEntry::fromJson(const QJsonObject &object)
{
    DictationEntry entry;
    std::optional<bool> pinned;
    const auto id = StoredUuid::read(object["id"_L1]);
    if (!id
        || !Json::read(object, "text"_L1, entry.text, "mode"_L1, entry.mode, "createdAt"_L1, entry.createdAt,
                       "pinned"_L1, pinned))
        return {};
    entry.id = *id;
    entry.pinned = pinned.value_or(false);
    return entry;
}

QJsonObject DictationEntry::toJson() const
{
    return {{"id"_L1, StoredUuid::text(id)},
            {"text"_L1, text},
            {"mode"_L1, mode},
            {"createdAt"_L1, Json::from(createdAt)},
            {"pinned"_L1, pinned}};
}
