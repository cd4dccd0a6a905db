#pragma once

#include <QCoroTask>
#include <QUrl>

#include <functional>
#include <stop_token>

/// How a fare page is read. The program puts its web engine here; without one, no page has any text.
struct TravelFareHarvest
{
    /// The text that the page shows once its scripts have run; empty if it could not be had.
    std::function<QCoro::Task<QString>(QUrl, std::stop_token)> loadInnerText;
};
