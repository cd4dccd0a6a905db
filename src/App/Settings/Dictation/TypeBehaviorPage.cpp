#include "App/Settings/Dictation/TypeBehaviorPage.h"

#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Platform/Facilities/Microphone.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;

static DictationSettings &settings()
{
    return DictationController::shared().settings();
}

TypeBehaviorPage::TypeBehaviorPage(AppState &app) : SettingsPage(app)
{
    follow(&settings(), &DictationSettings::showLiveOverlayChanged, &DictationSettings::playSoundsChanged,
           &DictationSettings::smartPunctuationChanged, &DictationSettings::voiceIsolationChanged);
}

bool TypeBehaviorPage::showLiveOverlay() const
{
    return settings().showLiveOverlay();
}

void TypeBehaviorPage::setShowLiveOverlay(bool isOn)
{
    settings().setShowLiveOverlay(isOn);
}

bool TypeBehaviorPage::playSounds() const
{
    return settings().playSounds();
}

void TypeBehaviorPage::setPlaySounds(bool isOn)
{
    settings().setPlaySounds(isOn);
}

bool TypeBehaviorPage::smartPunctuation() const
{
    return settings().smartPunctuation();
}

void TypeBehaviorPage::setSmartPunctuation(bool isOn)
{
    settings().setSmartPunctuation(isOn);
}

bool TypeBehaviorPage::voiceIsolation() const
{
    return settings().voiceIsolation();
}

void TypeBehaviorPage::setVoiceIsolation(bool isOn)
{
    settings().setVoiceIsolation(isOn);
}

/// The system has no other mode for its microphones.
QString TypeBehaviorPage::microphoneModeLabel() const
{
    return u"Standard"_s;
}

void TypeBehaviorPage::showMicrophoneModes()
{
    Platform::current().microphone->showModePicker();
}

#include "moc_TypeBehaviorPage.cpp"
