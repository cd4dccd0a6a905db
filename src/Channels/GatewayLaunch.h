#pragma once

#include "Channels/NodeBinaryPolicy.h"

#include <QProcessEnvironment>

class QDateTime;

/// What the messaging gateway is started from, and with what.
struct GatewayLaunch
{
    struct Places
    {
        QString home;
        QString resourceFolder;
        QStringList scriptCandidates;
        NodeBinaryPolicy::Pin pin;

        static Places current();
    };

    struct Environment
    {
        QProcessEnvironment variables;
        QString refusal; ///< why a channel that is switched on stays off
    };

    std::optional<QString> nodePath;
    std::optional<QString> scriptPath; ///< a safe one
    std::optional<QString> refusedScriptPath;
    bool hasModules = false;

    /// Not for the main thread.
    static GatewayLaunch find(const Places &places);
    /// This program's environment, with the settings of the channels. It holds the bot's token.
    static Environment gatewayProcessEnvironment(int port, const QDateTime &now);
};
