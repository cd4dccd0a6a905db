/*
 * Gives QML the shared SpeechLevelsStore as a singleton, marked as owned by C++ so that the engine
 * never deletes it.
 */
#pragma once

#include "Voice/Speaking/Lips/SpeechLevelsStore.h"

#include <QQmlEngine>

struct SpeechLevelsForQml
{
    Q_GADGET
    QML_FOREIGN(SpeechLevelsStore)
    QML_NAMED_ELEMENT(SpeechLevelsStore)
    QML_SINGLETON

public:
    static SpeechLevelsStore *create(QQmlEngine *, QJSEngine *)
    {
        QJSEngine::setObjectOwnership(&SpeechLevelsStore::shared(), QJSEngine::CppOwnership);
        return &SpeechLevelsStore::shared();
    }
};
