/*
 * Stores a choice as two texts and reads it back whole or not at all, so no caller gets a provider
 * without its model entry.
 */
#include "Settings/BrainChoice.h"

#include "Platform/Json.h"

using namespace Qt::StringLiterals;

std::optional<BrainChoice> BrainChoice::fromJson(const QJsonObject &object)
{
    BrainChoice choice;
    if (!Json::read(object, "providerRaw"_L1, choice.providerRaw, "model"_L1, choice.model))
        return std::nullopt;
    return choice;
}

QJsonObject BrainChoice::toJson() const
{
    return {{"providerRaw"_L1, providerRaw}, {"model"_L1, model}};
}
