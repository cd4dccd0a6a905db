#pragma once

#include <QJsonObject>

class AppState;

/// What the automation API tells about the program.
namespace AutomationReports {

QJsonObject health();
QJsonObject performance(const AppState &app);
QJsonObject status(const AppState &app);

} // namespace AutomationReports
