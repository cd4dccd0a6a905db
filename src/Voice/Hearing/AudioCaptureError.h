/*
 * Pairs the kind of a failed capture with the message that some kinds need.
 */
#pragma once

#include <QString>

struct AudioCaptureError
{
    enum Kind { EngineFailed, NoInputDevice, PermissionDenied, PermissionPending, TooShort, Silent, Unwritable };
    Kind kind;
    QString message = {}; ///< of `EngineFailed` and `Unwritable`

    QString errorDescription() const;
};
