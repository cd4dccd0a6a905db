/*
 * Presents the choice of a coding surface and of the preferred programs, each as a list with its
 * selected id.
 */
#pragma once

#include "App/Settings/Setup/SetupPage.h"

/// Where coding agents are to run.
class SurfaceStepPage : public SetupPage
{
    Q_OBJECT
    SHOWN(QString, detectedLine)
    SHOWN_CONSTANT(QList<SettingsChoice>, surfaces)
    SHOWN(QString, surface)
    SHOWN(bool, offersEditors)
    SHOWN(QList<SettingsChoice>, editors)
    SHOWN(QString, editor)
    SHOWN(bool, offersTerminals)
    SHOWN(QList<SettingsChoice>, terminals)
    SHOWN(QString, terminal)

public:
    using SetupPage::SetupPage;

    // Takes the raw value of a `CodingSurfaceKind`, as the rows of `surfaces` carry it.
    Q_INVOKABLE void selectSurface(const QString &id);
    Q_INVOKABLE void selectEditor(const QString &id);
    Q_INVOKABLE void selectTerminal(const QString &id);
};
