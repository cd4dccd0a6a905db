#pragma once

#include "App/Turn/TurnRequest.h"
#include "Language/TurnAnswer.h"

#include <QCoroTask>

#include <optional>
#include <stop_token>

/// Carries out a request for a timer or reminder that was made on this machine, and answers with the reply.
/// It counts from `saidAt` on: the words may have waited for the answer to others.
/// Only for the user's own words: a page beneath the companion must not set or cancel any. After other talk, "remind me
/// tomorrow" is for the brain.
QCoro::Task<std::optional<TurnAnswer>> handleSpokenScheduleShortcut(TurnRequest turn, QDateTime saidAt,
                                                                    bool hasTalkBefore, std::stop_token stop);
