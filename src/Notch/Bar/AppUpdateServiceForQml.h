/*
 * Hands QML the shared `AppUpdateService` as a singleton, marked as owned by C++ so that the
 * engine never deletes it.
 */
#pragma once

#include "App/Updates/AppUpdateService.h"

#include <QQmlEngine>

struct AppUpdateServiceForQml
{
    Q_GADGET
    QML_FOREIGN(AppUpdateService)
    QML_NAMED_ELEMENT(AppUpdateService)
    QML_SINGLETON

public:
    static AppUpdateService *create(QQmlEngine *, QJSEngine *)
    {
        QJSEngine::setObjectOwnership(&AppUpdateService::shared(), QJSEngine::CppOwnership);
        return &AppUpdateService::shared();
    }
};
