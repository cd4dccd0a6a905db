#pragma once

#include <QDateTime>
#include <QJsonObject>
#include <QStringList>

#include <optional>

/// The gist of a long reply, in its own words.
struct OutputDigest
{
    QStringList summary;
    qsizetype wordCount = 0;
    qsizetype charCount = 0;
    bool isLong = false;
    QDateTime createdAt;

    bool operator==(const OutputDigest &) const = default;

    bool hasEntries() const { return !summary.isEmpty(); }
    /// `displayMarkdown` also says how to see the whole answer.
    QString sections() const;
    QString displayMarkdown() const;
    QString spokenWalkthrough() const;

    static std::optional<OutputDigest> fromJson(const QJsonObject &object);
    QJsonObject toJson() const;
};
