#pragma once

#include "Channels/ChatTurnOriginPolicy.h"
#include "Errands/Schedule/SpokenScheduleStore.h"
#include "Platform/Platform.h"
#include "Voice/Persona/VessaPersonality.h"

/// Carries out a request for a timer or reminder that was made on this machine, and answers with the reply.
/// Only for the user's own words: a page beneath the companion must not set or cancel any.
inline std::optional<TurnAnswer> handleSpokenScheduleShortcut(const QString &words, ChatTurnOrigin origin)
{
    const auto intent = SpokenSchedulePolicy::parse({words, VessaPersonality::currentName()},
                                                    Platform::current().clock->now().toLocalTime());
    if (!intent || !ChatTurnOrigins::isLocal(origin))
        return std::nullopt;
    SpokenScheduleStore &store = SpokenScheduleStore::shared();
    // "Stop the heartbeat timer" is about the user's code, unless there is such a timer.
    if (const auto *cancel = std::get_if<SpokenSchedulePolicy::Cancel>(&*intent); cancel && cancel->namesALabel()
        && std::ranges::none_of(store.items(),
                                [cancel](const SpokenScheduleItem &item) { return item.isNamedBy(cancel->query); }))
        return std::nullopt;
    return store.apply(*intent);
}
