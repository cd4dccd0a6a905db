#pragma once

#include <QList>
#include <QString>

struct OrchestratorChatMessage;

/// How high the chat will be, estimated from its texts: the panel gets its size before the chat is laid out. Main
/// thread only.
namespace IslandChatMetrics {

double estimatedChatFeedHeight(const QList<OrchestratorChatMessage> &messages, double islandWidth, bool isBusy,
                               double textScale = 1);
/// Without the message's images.
double estimatedBubbleHeight(const QString &text, double contentWidth, double textScale = 1);

} // namespace IslandChatMetrics
