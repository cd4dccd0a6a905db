/*
 * Carries why an import failed, from the store to the user.
 */
#pragma once

#include "Settings/Avatars/VRMFileValidator.h"

struct CustomAvatarImportError
{
    enum Kind { Invalid, NotAFile, Full, Io };

    Kind kind;
    VRMValidationError reason = {}; ///< why it is invalid

    QString userMessage() const;
};
