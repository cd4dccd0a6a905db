/*
 * Keeps the voice profile and its recordings under one root folder. A change takes the lock, loads
 * the profile, alters it in memory and saves it whole, so that two threads cannot overwrite each
 * other's samples. Recordings are moved in before the profile names them, and are deleted before
 * it forgets them.
 */
#include "Voice/Enrollment/VoiceProfileFolder.h"

#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/JsonFile.h"
#include "Platform/Storage/Paths.h"

#include <QDir>

#include <mutex>

using namespace Qt::StringLiterals;

// Shared by all instances, since they use the same files. It is recursive because `add` and
// `deleteAll` call `load` while they hold it. `save` takes no lock and relies on its callers.
static std::recursive_mutex guard;

VoiceProfileFolder::VoiceProfileFolder()
    : m_root(QDir::cleanPath(BrillhavenAppSupport::applicationSupportDirectory() + "/Brillhaven/voice-profile"_L1))
{
}

QString VoiceProfileFolder::pathOf(const QString &relativePath) const
{
    return QDir::cleanPath(m_root + u'/' + relativePath);
}

QString VoiceProfileFolder::profileFile() const
{
    return pathOf(u"profile.json"_s);
}

VoiceProfile VoiceProfileFolder::load(const QDateTime &now) const
{
    const std::scoped_lock lock(guard);
    return JsonFile::load<VoiceProfile>(profileFile()).value_or(VoiceProfile::empty(now));
}

Result<std::monostate, FileError> VoiceProfileFolder::save(const VoiceProfile &profile) const
{
    return JsonFile::save(profileFile(), profile, {.readers = Files::Readers::OwnerOnly});
}

Result<VoiceProfile, FileError> VoiceProfileFolder::add(const VoiceSample &sample, const QString &recording) const
{
    const std::scoped_lock lock(guard);
    const QString destination = pathOf(sample.relativeAudioPath);
    QDir().mkpath(Paths::parent(destination));
    // `QFile::rename` does not overwrite, so a destination that exists already counts as a failure
    // too.
    if (QFile file(recording); !file.rename(destination)) {
        const FileError error{u"Could not store the recording: "_s + file.errorString()};
        QFile::remove(recording);
        return error;
    }

    VoiceProfile profile = load(sample.recordedAt);
    profile.samples.removeIf(
        [&](const VoiceSample &earlier) { return earlier.prompt.compare(sample.prompt, Qt::CaseInsensitive) == 0; });
    profile.samples << sample;
    // A creation time before the first full second of 1970 counts as unset: 0 ms is replaced, 1000
    // ms is kept.
    if (profile.createdAt.toMSecsSinceEpoch() < 1000)
        profile.createdAt = sample.recordedAt;
    profile.updatedAt = sample.recordedAt;
    if (const auto saved = save(profile); !saved) {
        QFile::remove(destination);
        return saved.error();
    }
    return profile;
}

VoiceProfileFolder::Deletion VoiceProfileFolder::deleteAll(const QDateTime &now) const
{
    const std::scoped_lock lock(guard);
    const VoiceProfile before = load(now);
    bool isComplete = true;
    // By pattern, since recordings of replaced samples stand in no profile any more.
    for (const QFileInfo &file : QDir(pathOf(u"samples"_s)).entryInfoList({u"*.wav"_s}, QDir::Files | QDir::Hidden))
        isComplete &= QFile::remove(file.filePath());

    VoiceProfile after = VoiceProfile::empty(now);
    for (const VoiceSample &sample : before.samples) {
        const QString path = pathOf(sample.relativeAudioPath);
        // `pathOf` resolves "..", so a stored path can lead out of the root; such a file is left
        // alone and its sample dropped. A sample is kept only if its file is still there after the
        // attempt.
        if (Paths::isWithin(path, m_root) && QFileInfo::exists(path) && !QFile::remove(path))
            after.samples << sample;
    }
    if (!save(after))
        return {before, false};
    return {after, isComplete && after.samples.isEmpty()};
}
