#pragma once

#include <QList>
#include <QString>

struct OrchestratorChatMessage;

/// How high the chat will be, told from its texts alone: the panel is sized before the chat is laid out.
/// For the main thread only.
namespace IslandChatMetrics {

double estimatedChatFeedHeight(const QList<OrchestratorChatMessage> &messages, double islandWidth, bool isBusy,
                               double textScale = 1);
/// Without the message's images.
double estimatedBubbleHeight(const QString &text, double contentWidth, double textScale = 1);

} // namespace IslandChatMetrics
