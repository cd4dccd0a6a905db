#pragma once

#include <QtGlobal>

/// Grows whenever the user pages through the history: a refresh that began under an older one is stale.
struct SessionHistoryGeneration
{
    qint64 current = 0;

    bool operator==(const SessionHistoryGeneration &) const = default;
};
