#pragma once

#include <QObject>

class AppState;

/// What is wrong with permissions and services, and what the user can do.
class HealthState : public QObject
{
    Q_OBJECT

public:
    explicit HealthState(AppState &app) : m_app(app) {}

private:
    [[maybe_unused]] AppState &m_app;
};
