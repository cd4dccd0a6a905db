#pragma once

#include "Platform/Facilities/Alerts.h"

/// `ask` needs a `QApplication`. The rest of the program stays usable while an alert is open.
class DesktopAlerts : public Alerts
{
public:
    QCoro::Task<std::optional<int>> ask(Alert alert) override;
};
