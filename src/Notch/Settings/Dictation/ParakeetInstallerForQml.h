/*
 * Gives QML the one shared ParakeetInstaller as a singleton, instead of letting the engine make
 * another.
 */
#pragma once

#include "Voice/Engines/Parakeet/ParakeetInstaller.h"

#include <QQmlEngine>

struct ParakeetInstallerForQml
{
    Q_GADGET
    QML_FOREIGN(ParakeetInstaller)
    QML_NAMED_ELEMENT(ParakeetInstaller)
    QML_SINGLETON

public:
    static ParakeetInstaller *create(QQmlEngine *, QJSEngine *)
    {
        /* By default the engine would own what create() returns and delete it at its own end. */
        QJSEngine::setObjectOwnership(&ParakeetInstaller::shared(), QJSEngine::CppOwnership);
        return &ParakeetInstaller::shared();
    }
};
