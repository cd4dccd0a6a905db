/*
 * Shows the state of dictation and passes changes on, storing nothing itself. The getters ask the
 * shared DictationController, its readiness and its settings at each call. The setters write to
 * the settings and emit nothing, because the page follows the signals of the settings.
 */
#include "App/Settings/Dictation/PressToTypePage.h"

#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Dictation/Services/EngineReadiness.h"

using namespace Qt::StringLiterals;

PressToTypePage::PressToTypePage(AppState &app) : SettingsPage(app), m_dictation(DictationController::shared())
{
    // Recording and working both derive from the phase, so they need no signals of their own. A
    // getter that reads something new needs its signal added to these calls, or the page would
    // show an old value.
    follow(&m_dictation, &DictationController::phaseChanged, &DictationController::statusTextChanged,
           &DictationController::errorMessageChanged);
    follow(&m_dictation.readiness(), &EngineReadiness::modelReadyChanged);
    follow(&m_dictation.settings(), &DictationSettings::enabledChanged, &DictationSettings::autoPasteChanged,
           &DictationSettings::modeChanged);
}

QString PressToTypePage::hint() const
{
    return u"Hold %1, speak, release. Text goes into the focused field for review."_s.arg(
        DictationController::typeKeyLabel());
}

bool PressToTypePage::isEnabled() const
{
    return m_dictation.settings().enabled();
}

bool PressToTypePage::autoPaste() const
{
    return m_dictation.settings().autoPaste();
}

bool PressToTypePage::isRecording() const
{
    return m_dictation.phase() == DictationPhase::Recording;
}

bool PressToTypePage::isWorking() const
{
    return isWorkingOnText(m_dictation.phase());
}

bool PressToTypePage::isReady() const
{
    return m_dictation.readiness().modelReady();
}

QString PressToTypePage::statusText() const
{
    // Works on a copy, since remove() changes the string in place. "Get a model in Settings →
    // Type" becomes "Get a model"; a text without the phrase stays as it is.
    return QString(m_dictation.statusText()).remove(u" in Settings → Type"_s); // the user is there already
}

QString PressToTypePage::errorMessage() const
{
    // No error gives an empty string.
    return m_dictation.errorMessage().value_or(QString());
}

QList<SettingsChoice> PressToTypePage::modes() const
{
    // The ids are the raw values that selectMode() turns back into modes.
    return {
        {Cases::rawValue(DictationMode::Transcribe), u"Transcribe"_s, u"Types what you say"_s},
        {Cases::rawValue(DictationMode::Articulate), u"Articulate"_s, u"Drops fillers and slang · English"_s},
        {Cases::rawValue(DictationMode::Translate), u"Translate"_s,
         u"Types in English what you say in another language · needs Whisper"_s},
        {Cases::rawValue(DictationMode::Rewrite), u"Rewrite"_s,
         u"Select text, then say how to change it: upper case, shorter, friendlier, in German"_s},
    };
}

QString PressToTypePage::mode() const
{
    return Cases::rawValue(m_dictation.settings().mode());
}

void PressToTypePage::setEnabled(bool isOn)
{
    m_dictation.settings().setEnabled(isOn);
}

void PressToTypePage::setAutoPaste(bool isOn)
{
    m_dictation.settings().setAutoPaste(isOn);
}

void PressToTypePage::selectMode(const QString &id)
{
    // An id that names no mode leaves the current one in place.
    if (const auto mode = Cases::fromRawValue<DictationMode>(id))
        m_dictation.settings().setMode(*mode);
}

void PressToTypePage::testPaste()
{
    m_dictation.testPasteNow();
}

#include "moc_PressToTypePage.cpp"
