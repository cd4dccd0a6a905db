#pragma once

#include <QString>

/// How far the messaging gateway has got.
struct GatewayLifecycle
{
    enum class Phase { Off, Starting, Online, Offline, Exited, Blocked };

    Phase phase = Phase::Off;
    QString blockedStatus;
    qint64 epoch = 0; ///< grows with each start and stop; a step that waited across one drops its result
    qint64 startsInFlight = 0;

    QString statusLine(int port) const
    {
        switch (phase) {
        case Phase::Off: return QStringLiteral("Gateway off");
        case Phase::Starting: return QStringLiteral("Starting…");
        case Phase::Online: return QStringLiteral("Online · :%1").arg(port);
        case Phase::Offline: return QStringLiteral("Enabled but offline");
        case Phase::Exited: return QStringLiteral("Gateway stopped");
        case Phase::Blocked: break;
        }
        return blockedStatus;
    }
};
