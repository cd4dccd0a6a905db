#include "App/Settings/Dictation/PressToTypePage.h"

#include "Dictation/DictationController.h"
#include "Dictation/DictationSettings.h"
#include "Platform/Platform.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

PressToTypePage::PressToTypePage(AppState &app) : SettingsPage(app), m_dictation(DictationController::shared())
{
    follow(&m_dictation, &DictationController::phaseChanged, &DictationController::statusTextChanged,
           &DictationController::errorMessageChanged, &DictationController::permissionsChanged);
    follow(&m_dictation.settings(), &DictationSettings::enabledChanged, &DictationSettings::autoPasteChanged);
    refresh();
    Platform::current().clock->after(150ms, this, [this] { refresh(); });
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

QString PressToTypePage::statusText() const
{
    return m_dictation.statusText();
}

QString PressToTypePage::errorMessage() const
{
    return m_dictation.errorMessage().value_or(QString());
}

void PressToTypePage::setEnabled(bool isOn)
{
    m_dictation.settings().setEnabled(isOn);
}

void PressToTypePage::setAutoPaste(bool isOn)
{
    m_dictation.settings().setAutoPaste(isOn);
}

void PressToTypePage::refresh()
{
    m_dictation.refreshPermissions();
}

void PressToTypePage::testPaste()
{
    m_dictation.testPasteNow();
    refresh();
}

#include "moc_PressToTypePage.cpp"
