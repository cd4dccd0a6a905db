#pragma once

#include <QString>

/// What one run of the transcript formatter has done.
struct DictationCleanupReport
{
    QString raw;
    QString cleaned;
    qint64 fillersRemoved = 0;
    qint64 repeatsCollapsed = 0; ///< in words
    bool listsStructured = false;
    QString profileKind;

    bool operator==(const DictationCleanupReport &) const = default;

    static DictationCleanupReport identity(const QString &text, const QString &profileKind);

    /// White space at the ends does not count.
    bool changed() const;
    /// "Removed 2 fillers · fixed stutter"
    QString summaryLine() const;
};
