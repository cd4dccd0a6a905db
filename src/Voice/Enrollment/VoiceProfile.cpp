/*
 * Turns voice samples and profiles into JSON and back, and cuts a profile down to its later
 * samples. Both directions use the same key names, so a key changed on one side must change on the
 * other too. Reading is all or nothing: when `Json::read` reports failure, the partly filled
 * object is dropped and the caller gets `nullopt`.
 */
#include "Voice/Enrollment/VoiceProfile.h"

#include "Platform/Json.h"

using namespace Qt::StringLiterals;

std::optional<VoiceSample> VoiceSample::fromJson(const QJsonObject &object)
{
    VoiceSample sample;
    const bool isWhole = Json::read(object, "id"_L1, sample.id, "prompt"_L1, sample.prompt, "transcript"_L1,
                                    sample.transcript, "relativeAudioPath"_L1, sample.relativeAudioPath,
                                    "durationSeconds"_L1, sample.durationSeconds, "recordedAt"_L1, sample.recordedAt);
    return isWhole ? std::optional(sample) : std::nullopt;
}

QJsonObject VoiceSample::toJson() const
{
    return {{"id"_L1, id},
            {"prompt"_L1, prompt},
            {"transcript"_L1, transcript},
            {"relativeAudioPath"_L1, relativeAudioPath},
            {"durationSeconds"_L1, durationSeconds},
            {"recordedAt"_L1, Json::from(recordedAt)}};
}

VoiceProfile VoiceProfile::since(const QDateTime &time) const
{
    VoiceProfile later = *this;
    // Works on a copy, so this profile keeps its samples. A sample recorded exactly at `time`
    // stays, and the version and both dates are carried over unchanged.
    later.samples.removeIf([&time](const VoiceSample &sample) { return sample.recordedAt < time; });
    return later;
}

std::optional<VoiceProfile> VoiceProfile::fromJson(const QJsonObject &object)
{
    VoiceProfile profile;
    const bool isWhole = Json::read(object, "version"_L1, profile.version, "samples"_L1, profile.samples,
                                    "createdAt"_L1, profile.createdAt, "updatedAt"_L1, profile.updatedAt);
    return isWhole ? std::optional(profile) : std::nullopt;
}

QJsonObject VoiceProfile::toJson() const
{
    return {{"version"_L1, version},
            {"samples"_L1, Json::from(samples)},
            {"createdAt"_L1, Json::from(createdAt)},
            {"updatedAt"_L1, Json::from(updatedAt)}};
}
