#pragma once

#include "Island/HealthStripItem.h"

/// Which problems the health strip lists.
namespace HealthStripPolicy {

struct Findings
{
    bool microphoneAuthorized = true;
    bool gatewayHasDied = false;
    bool isTelegramTokenWrong = false;
    std::optional<QString> availableUpdate; ///< what the last check said about it
};

QList<HealthStripItem> items(const Findings &findings);
bool asksForPermission(const HealthStripItem &item);

} // namespace HealthStripPolicy
