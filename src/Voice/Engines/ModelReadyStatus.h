#pragma once

#include <QString>

/// Whether an engine can transcribe now, and the line that the settings show for it.
struct ModelReadyStatus
{
    bool isReady = false;
    QString status;

    bool operator==(const ModelReadyStatus &) const = default;
};
