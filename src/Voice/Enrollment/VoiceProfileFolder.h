#pragma once

#include "Platform/Storage/Files.h"
#include "Voice/Enrollment/VoiceProfile.h"

/// The voice profile on disk: "profile.json", and a recording for each sample. Every change reads the file anew first.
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
    /// The stored profile; an empty one if none can be read.
    VoiceProfile load(const QDateTime &now) const;
    /// Moves the recording into the folder, or deletes it on failure. The sample replaces an earlier one of the same
    /// prompt.
    Result<VoiceProfile, FileError> add(const VoiceSample &sample, const QString &recording) const;
    Deletion deleteAll(const QDateTime &now) const;

private:
    QString pathOf(const QString &relativePath) const;
    Result<std::monostate, FileError> save(const VoiceProfile &profile) const;

    QString m_root;
};
