/*
 * Turns the kind of a capture error into a sentence for the user, falling back on the stored
 * message.
 */
#include "Voice/Hearing/AudioCaptureError.h"

using namespace Qt::StringLiterals;

QString AudioCaptureError::errorDescription() const
{
    switch (kind) {
    case EngineFailed: return u"Audio engine failed: "_s + message;
    case NoInputDevice: return u"No microphone found"_s;
    case PermissionDenied: return u"The microphone may not be used"_s;
    case PermissionPending: return u"Allow microphone access, then hold the hotkey again"_s;
    case TooShort: return u"Recording too short — hold a bit longer while speaking"_s;
    case Silent: return u"Mic level too low — check input device / mute"_s;
    // This kind brings its whole sentence in `message`, so nothing is put before it.
    case Unwritable: break;
    }
    return message;
}
