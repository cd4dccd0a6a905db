/*
 * Gives QML the shared ViriduInstaller as a singleton, the same object that C++ reaches through
 * shared().
 */
#pragma once

#include "Voice/Engines/Viridu/ViriduInstaller.h"

#include <QQmlEngine>

struct ViriduInstallerForQml
{
    Q_GADGET
    QML_FOREIGN(ViriduInstaller)
    QML_NAMED_ELEMENT(ViriduInstaller)
    QML_SINGLETON

public:
    static ViriduInstaller *create(QQmlEngine *, QJSEngine *)
    {
        /* C++ keeps the ownership, or the engine would delete the object when it ends. */
        QJSEngine::setObjectOwnership(&ViriduInstaller::shared(), QJSEngine::CppOwnership);
        return &ViriduInstaller::shared();
    }
};
