#pragma once

#include "App/Settings/SettingsChoice.h"
#include "App/Settings/SettingsPage.h"

/// The assistant's persona. A text that the user has left empty shows the template's.
class SoulPage : public SettingsPage
{
    Q_OBJECT
    SHOWN_CONSTANT(QList<SettingsChoice>, templates)
    SHOWN(QString, templateId)
    SHOWN(QString, tagline)
    SHOWN(QString, persona)
    SHOWN(QString, ttsStyle)
    SHOWN(QString, rivuderoExtras)
    SHOWN(bool, writesPlainly)

public:
    using SettingsPage::SettingsPage;

    /// Replaces all that the user has edited.
    Q_INVOKABLE void applyTemplate(const QString &id);
    Q_INVOKABLE void editTagline(const QString &text);
    Q_INVOKABLE void editPersona(const QString &text);
    Q_INVOKABLE void editTtsStyle(const QString &text);
    Q_INVOKABLE void editRivuderoExtras(const QString &text);
    Q_INVOKABLE void switchPlainWriting(bool isOn);
};
