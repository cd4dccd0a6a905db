#pragma once

#include "Platform/Storage/Files.h"
#include "Voice/Enrollment/VoiceProfile.h"

/// The voice profile on disk: "profile.json", and a recording for each sample. Each change starts from what is there.
/// Safe from any thread, and not for the main one.
class VoiceProfileFolder
{
public:
    struct Deletion
    {
        VoiceProfile profile; ///< with the samples whose recording could not be removed
        bool isComplete = false;
    };

    VoiceProfileFolder();

    QString profileFile() const;
    /// An empty one if there is none that can be read.
    VoiceProfile load(const QDateTime &now) const;
    /// Takes the recording over, also when it fails. The sample replaces one of the same prompt.
    Result<VoiceProfile, FileError> add(const VoiceSample &sample, const QString &recording) const;
    Deletion deleteAll(const QDateTime &now) const;

private:
    QString pathOf(const QString &relativePath) const;
    Result<std::monostate, FileError> save(const VoiceProfile &profile) const;

    QString m_root;
};
