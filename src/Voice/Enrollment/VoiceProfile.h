#pragma once

#include <QDateTime>
#include <QList>

#include <optional>

class QJsonObject;

/// A phrase as the user spoke it.
struct VoiceSample
{
    QString id;
    QString prompt;
    QString transcript;
    QString relativeAudioPath; ///< relative to the profile's folder
    double durationSeconds = 0;
    QDateTime recordedAt;

    static std::optional<VoiceSample> fromJson(const QJsonObject &object);
    QJsonObject toJson() const;
};

struct VoiceProfile
{
    int version = 1;
    QList<VoiceSample> samples; ///< the oldest first, one for each prompt
    QDateTime createdAt;
    QDateTime updatedAt;

    bool isReady() const { return samples.size() >= 3; }
    /// The profile without samples from before `time`.
    VoiceProfile since(const QDateTime &time) const;

    static VoiceProfile empty(const QDateTime &now) { return {.createdAt = now, .updatedAt = now}; }
    static std::optional<VoiceProfile> fromJson(const QJsonObject &object);
    QJsonObject toJson() const;
};
