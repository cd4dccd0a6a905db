/*
 * Declares the program-wide settings page and the row type for its lists of switches. A row
 * carries no id, so a switch is reported back by its position in the list that was shown.
 */
#pragma once

#include "App/Settings/SettingsChoice.h"
#include "App/Settings/SettingsPage.h"

/// One of several things that are on or off.
struct SwitchRow
{
    // Since isEnabled defaults to true, quotaMeters can leave it out and watches sets it.
    Q_GADGET
    FIELD(QString, label)
    FIELD(QString, footnote)
    FIELD(bool, isOn)
    FIELD(bool, isEnabled, true)
};

/// What concerns the whole program: setup, voice profile, text size, footer, watches and permission.
class SystemPage : public SettingsPage
{
    Q_OBJECT
    SHOWN(QString, voiceProfileLine)
    SHOWN(bool, hasVoiceSamples)
    SHOWN(bool, isVoiceProfileReady)
    SHOWN_CONSTANT(QList<SettingsChoice>, textSizes)
    SHOWN(QString, textSize)
    SHOWN(QString, sampleLine)
    SHOWN_CONSTANT(QList<SettingsChoice>, monitorStyles)
    SHOWN(QString, monitorStyle)
    SHOWN(QList<SwitchRow>, quotaMeters)
    SHOWN(QList<SwitchRow>, watches)
    SHOWN(bool, isAccessibilityOn)

public:
    explicit SystemPage(AppState &app);

    Q_INVOKABLE void runSetup();
    Q_INVOKABLE void recordVoiceProfile();
    Q_INVOKABLE void deleteVoiceProfile();
    // Takes the id of a choice from textSizes.
    Q_INVOKABLE void selectTextSize(const QString &id);
    Q_INVOKABLE void selectMonitorStyle(const QString &id);
    // The row is a position in quotaMeters.
    Q_INVOKABLE void switchQuotaMeter(int row, bool isOn);
    // The row is a position in watches, including the main switch at 0.
    Q_INVOKABLE void switchWatch(int row, bool isOn);
    Q_INVOKABLE void switchAccessibilityOn();
};
