#pragma once

#include "Platform/Facilities/Alerts.h"

class FakeAlerts : public Alerts
{
public:
    std::optional<int> answer = 0;
    QList<Alert> shown;

    QCoro::Task<std::optional<int>> ask(Alert alert) override
    {
        shown << alert;
        co_return answer;
    }
};
