#include "Dictation/PermissionDoctor.h"

#include "Platform/Opener.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;

/// The page has moved between versions of the system.
static void openPrivacyPane(QStringView pane)
{
    for (const QStringView page : {u"com.apple.preference.security", u"com.apple.settings.PrivacySecurity.extension"}) {
        if (Platform::current().opener->open(QUrl(u"x-apple.systempreferences:%1?%2"_s.arg(page, pane))))
            return;
    }
}

void PermissionDoctor::openMicrophoneSettings()
{
    openPrivacyPane(u"Privacy_Microphone");
}

void PermissionDoctor::openSpeechRecognitionSettings()
{
    openPrivacyPane(u"Privacy_SpeechRecognition");
}
