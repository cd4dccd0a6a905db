#pragma once

#include "Desktop/MacActionResult.h"

#include <QCoroTask>
#include <QStringList>

#include <stop_token>

/// Any media player, as far as its buttons tell.
namespace DesktopMediaHelpers {

struct Transport
{
    QStringList buttonTexts;
    bool pauseVisible = false;
    bool playVisible = false;
    bool rowPlay = false; ///< one item has a button of its own

    static Transport of(const QStringList &buttonTexts);
    /// "playing", "paused" or "unknown".
    QString playbackState() const;
};

[[nodiscard]] QCoro::Task<Transport> transport(QString appName);
/// Presses Play once, and only if the player is paused.
[[nodiscard]] QCoro::Task<MacActionResult> ensurePlaying(QString appName, std::stop_token stop = {});

} // namespace DesktopMediaHelpers
