/*
 * Puts a failed import into words for the user. The reason is consulted only for an invalid file.
 */
#include "Settings/Avatars/CustomAvatarImportError.h"

#include "Settings/Avatars/CustomAvatarStore.h"

using namespace Qt::StringLiterals;

static QString messageOf(VRMValidationError reason)
{
    using enum VRMValidationError;
    switch (reason) {
    // The shift turns bytes into units of 1,048,576 and rounds down.
    case TooLarge: return u"That model is larger than %1 MB."_s.arg(VRMFileValidator::largestFile >> 20);
    case UnsupportedVersion: return u"That model uses an old glTF version. Export it as VRM 0.x or 1.0."_s;
    case NotVRM: return u"That file is a 3D model but not a VRM avatar."_s;
    case ExternalReference: return u"That model loads files from outside itself. Export it with everything embedded."_s;
    // Reasons without a text of their own share this one, as does one added later.
    default: return u"That file isn't a readable VRM model."_s;
    }
}

QString CustomAvatarImportError::userMessage() const
{
    switch (kind) {
    case Invalid: return messageOf(reason);
    case NotAFile: return u"Choose a .vrm file."_s;
    case Full: return u"You can keep up to %1 imported models. Remove one first."_s.arg(CustomAvatarStore::mostModels);
    case Io: break;
    }
    // Shared by failures in creating the folder, copying, renaming and saving the index.
    return u"Couldn't save that model. Check free disk space and try again."_s;
}
