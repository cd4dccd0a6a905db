#pragma once

#include <QDateTime>
#include <QQuickTextDocument>

#include <chrono>

/// To lay out a long text at once would hold up the frames of all that stands beside it.
namespace TextBatch {

inline constexpr std::chrono::milliseconds rest{40};

/// An older message has its whole height at once, or it would jump while the user scrolls to it.
bool isNeeded(const QDateTime &messageTime);
/// Where the batch ends that begins at `start`.
qsizetype end(const QString &text, qsizetype start);
/// The one to write into. Each batch makes the view draw anew, and of a long text it then draws only what is in sight.
QTextDocument *documentIn(QQuickTextDocument &view);

} // namespace TextBatch
