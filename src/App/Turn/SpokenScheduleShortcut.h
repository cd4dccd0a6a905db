#pragma once

#include "Channels/ChatTurnOriginPolicy.h"
#include "Language/TurnAnswer.h"
#include "Language/Utterance.h"

#include <QCoroTask>

#include <optional>
#include <stop_token>

/// Carries out a request for a timer or reminder that was made on this machine, and answers with the reply.
/// Only for the user's own words: a page beneath the companion must not set or cancel any.
QCoro::Task<std::optional<TurnAnswer>> handleSpokenScheduleShortcut(Utterance said, ChatTurnOrigin origin,
                                                                    std::stop_token stop);
