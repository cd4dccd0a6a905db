/*
 * Starts permission requests through the platform and reports the grants as they stand at that
 * moment. No call waits for an answer: completions are queued on the application object's event
 * loop, so they run after the current call has returned, even where the answer was known already.
 */
#include "Dictation/PermissionDoctor.h"

#include "Desktop/AccessibilityGate.h"
#include "Dictation/Models/PermissionSnapshot.h"
#include "Platform/Facilities/Opener.h"
#include "Platform/Facilities/Permissions.h"
#include "Platform/Platform.h"

#include <QCoreApplication>

using namespace Qt::StringLiterals;

static void runLaterOnMainThread(std::function<void()> work)
{
    // An empty function is dropped, which lets callers leave the completion out. The queued call
    // moves the work to the application object's thread, whichever thread the answer arrives on.
    if (work)
        QMetaObject::invokeMethod(QCoreApplication::instance(), std::move(work), Qt::QueuedConnection);
}

static void request(Permission permission, const std::function<void()> &completion)
{
    Platform::current().permissions->request(permission, [completion] { runLaterOnMainThread(completion); });
}

void PermissionDoctor::requestMicrophone(std::function<void()> completion)
{
    const Permissions &permissions = *Platform::current().permissions;
    if (permissions.isUndecided(Permission::Microphone))
        return request(Permission::Microphone, completion);
    // A permission that was refused is not requested again; the user is taken to the settings
    // instead, and the completion does not wait for a change there.
    if (!permissions.isGranted(Permission::Microphone))
        openMicrophoneSettings();
    runLaterOnMainThread(std::move(completion));
}

void PermissionDoctor::requestSpeech(std::function<void()> completion)
{
    request(Permission::SpeechRecognition, completion);
}

/// The page has moved between versions of the system.
void PermissionDoctor::openMicrophoneSettings()
{
    for (const QStringView page : {u"com.apple.preference.security", u"com.apple.settings.PrivacySecurity.extension"}) {
        // Stops at the first address that the opener accepts.
        if (Platform::current().opener->open(QUrl(u"x-apple.systempreferences:%1?Privacy_Microphone"_s.arg(page))))
            return;
    }
}

PermissionSnapshot PermissionDoctor::ensureOnHotkeyPress(SpeechNeeded speech)
{
    const Permissions &permissions = *Platform::current().permissions;
    requestMicrophone();
    if (speech == SpeechNeeded::Yes && permissions.isUndecided(Permission::SpeechRecognition))
        requestSpeech();
    return {.microphone = permissions.isGranted(Permission::Microphone),
            .accessibility = AccessibilityGate::isTrusted(),
            .speech = permissions.isGranted(Permission::SpeechRecognition)};
}
