#pragma once

#include "App/Copies/ExtraCopyReport.h"
#include "Island/HealthStripItem.h"

/// Which problems the health strip lists.
namespace HealthStripPolicy {

struct Findings
{
    ExtraCopyReport copies;
    bool microphoneAuthorized = true;
    bool gatewayHasDied = false;
    bool isTelegramTokenWrong = false;
    std::optional<QString> availableUpdate; ///< what the last check said about it
};

bool isTalkBlocked(const ExtraCopyReport &report);
QList<HealthStripItem> items(const Findings &findings);
bool asksForPermission(const HealthStripItem &item);

} // namespace HealthStripPolicy
