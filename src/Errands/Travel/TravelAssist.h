#pragma once

#include "Channels/ChatInlinePrompt.h"
#include "Language/TurnAnswer.h"
#include "Language/Utterance.h"

#include <QCoroTask>

#include <stop_token>

/// Gathers a flight request over several turns, and recommends a fare. It books nothing, and opens no browser.
namespace TravelAssist {

struct HandleResult
{
    TurnAnswer answer;
    bool isQuestion = false; ///< otherwise a search ran
    std::optional<ChatInlinePrompt> prompt = {};

    QStringList tools() const
    {
        return {isQuestion ? QStringLiteral("travel_clarify") : QStringLiteral("travel_compare")};
    }
};

/// Safe from any thread.
bool looksLikeTravelQuery(const Utterance &command);

/// Asks for what is still missing, or searches.
[[nodiscard]] QCoro::Task<HandleResult> handle(QString userText, std::stop_token stop);
/// Searches with a default for all but the places and the days.
[[nodiscard]] QCoro::Task<HandleResult> commitAndRecommend(std::stop_token stop);

/// Takes a choice of the card into the brief, and answers with a few words that tell of it.
QString applyChoice(const ChatInlineAction &choice);

} // namespace TravelAssist
