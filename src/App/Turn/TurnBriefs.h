#pragma once

#include "Channels/ChatTurnOrigin.h"
#include "Voice/Brains/BrainMessage.h"

#include <QCoroTask>

#include <optional>

class AppState;

/// What a brain gets to read about the user's sessions. Each task takes what it needs of the state before its first
/// wait, and reads the transcripts in the background.
namespace TurnBriefs {

enum class Planning { Fast, Smart };

[[nodiscard]] QCoro::Task<QString> buildPlanningSeedBrief(AppState *app, QString userText, QList<BrainMessage> prior,
                                                          Planning planning);
[[nodiscard]] QCoro::Task<QString> buildGroundedContentBrief(AppState *app, QString userText, QString hotRender);

/// Covers all sessions, also those that the island has no room for.
[[nodiscard]] QCoro::Task<QString> dayRecapBriefNow(AppState *app, int daysAgo, int days);

struct Seeds
{
    std::optional<QString> planning;
    std::optional<QString> content;
};
/// The user message of a turn with tools.
QString toolLoopRequest(const Seeds &seeds, const QString &userText, ChatTurnOrigin origin);

} // namespace TurnBriefs
