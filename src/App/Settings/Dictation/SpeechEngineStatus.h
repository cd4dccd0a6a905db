#pragma once

#include "Platform/Published.h"
#include "Platform/StopScope.h"

/// Whether the chosen speech engine has what it needs, for the header of the settings. It only looks, in the background.
class SpeechEngineStatus : public QObject
{
    Q_OBJECT
    PUBLISHED(bool, isReady, setIsReady)

public:
    SpeechEngineStatus();

    static QString label();
    void refresh();

private:
    StopScope m_look;
};
