/*
 * Turns the record of an imported model into JSON and back. Both directions must use the same
 * keys; a failed read gives no record rather than a half-filled one.
 */
#include "Settings/Avatars/CustomAvatar.h"

#include "Platform/Json.h"

using namespace Qt::StringLiterals;

std::optional<CustomAvatar> CustomAvatar::fromJson(const QJsonObject &object)
{
    CustomAvatar avatar;
    if (!Json::read(object, "id"_L1, avatar.id, "name"_L1, avatar.name, "bytes"_L1, avatar.bytes, "addedAt"_L1,
                    avatar.addedAt))
        return std::nullopt;
    return avatar;
}

QJsonObject CustomAvatar::toJson() const
{
    return {{"id"_L1, id}, {"name"_L1, name}, {"bytes"_L1, bytes}, {"addedAt"_L1, Json::from(addedAt)}};
}
