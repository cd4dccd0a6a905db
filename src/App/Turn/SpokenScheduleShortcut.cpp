#include "App/Turn/SpokenScheduleShortcut.h"

#include "Channels/ChatTurnOriginPolicy.h"
#include "Errands/Schedule/SpokenScheduleStore.h"
#include "Platform/Background.h"
#include "Voice/Brains/ChatCompletionsClient.h"

QCoro::Task<std::optional<TurnAnswer>> handleSpokenScheduleShortcut(TurnRequest turn, QDateTime saidAt,
                                                                    bool hasTalkBefore, std::stop_token stop)
{
    if (!ChatTurnOrigins::isLocal(turn.origin))
        co_return std::nullopt;
    const auto intent = co_await Background::ResultOf(
        [said = turn.said, saidAt] { return SpokenSchedulePolicy::parse(said, saidAt.toLocalTime()); });
    if (!intent || stop.stop_requested())
        co_return std::nullopt;
    SpokenScheduleStore &store = SpokenScheduleStore::shared();
    // "Clear the timer" is about the user's code, unless there is one.
    const auto *cancel = std::get_if<SpokenSchedulePolicy::Cancel>(&*intent);
    // "Remind me tomorrow" has no name of its own.
    const auto *add = std::get_if<SpokenSchedulePolicy::Add>(&*intent);
    const bool isUnclear = std::holds_alternative<SpokenSchedulePolicy::Unclear>(*intent)
        || (hasTalkBefore && add && add->label == Cases::label(SpokenSchedulePolicy::Kind::Reminder))
        || (cancel && store.coming(cancel->query).isEmpty());
    if (isUnclear && ChatCompletionsClient::isConfigured(turn.brain))
        co_return std::nullopt;
    co_return store.apply(*intent);
}
