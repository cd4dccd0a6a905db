/*
 * Passes three switches through to the shared dictation settings and opens the picker of
 * microphone modes. The page keeps no copy: getters read the settings, setters write them, and the
 * settings' own signals bring about `changed`.
 */
#include "App/Settings/Dictation/TypeBehaviorPage.h"

#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Platform/Facilities/Microphone.h"
#include "Platform/Platform.h"

#include <QPointer>

static DictationSettings &settings()
{
    return DictationController::shared().settings();
}

TypeBehaviorPage::TypeBehaviorPage(AppState &app) : SettingsPage(app)
{
    // Each setting that a getter reads needs its signal here, or the view would go on showing the
    // old value.
    follow(&settings(), &DictationSettings::showLiveOverlayChanged, &DictationSettings::playSoundsChanged,
           &DictationSettings::voiceIsolationChanged);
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

bool TypeBehaviorPage::voiceIsolation() const
{
    return settings().voiceIsolation();
}

void TypeBehaviorPage::setVoiceIsolation(bool isOn)
{
    settings().setVoiceIsolation(isOn);
}

void TypeBehaviorPage::showMicrophoneModes()
{
    // The reason may come after the page has closed, so the callback holds a `QPointer` and drops
    // the text if the page is gone.
    Platform::current().microphone->showModePicker([page = QPointer(this)](const QString &reason) {
        if (page)
            page->report(reason);
    });
}

#include "moc_TypeBehaviorPage.cpp"
