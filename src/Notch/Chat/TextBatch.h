#pragma once

#include <QDateTime>
#include <QQuickTextDocument>

#include <chrono>

/// Long texts are written in batches: to lay one out at once would hold up everything beside it.
namespace TextBatch {

inline constexpr std::chrono::milliseconds rest{40};

/// Only for a new message. An older one needs its whole height at once, or it would jump while the user scrolls to it.
bool isNeeded(const QDateTime &messageTime);
/// Where the batch ends that begins at `start`.
qsizetype end(const QString &text, qsizetype start);
/// The document of `view` to write into. Each batch draws the view anew, but of a long text only the part in sight.
QTextDocument *documentIn(QQuickTextDocument &view);

} // namespace TextBatch
