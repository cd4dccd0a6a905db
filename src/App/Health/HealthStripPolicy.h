#pragma once

#include "Island/HealthStripItem.h"

/// Which problems the health strip lists.
namespace HealthStripPolicy {

struct Findings
{
    bool microphoneAuthorized = true;
    bool gatewayHasDied = false;
    bool isTelegramTokenWrong = false;
    std::optional<QString> availableUpdate; ///< the line of the last check
};

QList<HealthStripItem> items(const Findings &findings);
bool asksForPermission(const HealthStripItem &item);

} // namespace HealthStripPolicy
