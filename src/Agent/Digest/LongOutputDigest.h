#pragma once

#include "Agent/Digest/OutputDigest.h"

/// Picks key points from a reply's bullets and sentences.
namespace LongOutputDigest {

OutputDigest build(const QString &text, qsizetype wordThreshold, qsizetype charThreshold);
bool isLong(const QString &text, qsizetype wordThreshold, qsizetype charThreshold);
qsizetype wordCount(QStringView text);

} // namespace LongOutputDigest
