#pragma once

#include <QObject>

class AppState;

/// Work handed to other agents.
class DelegationState : public QObject
{
    Q_OBJECT

public:
    explicit DelegationState(AppState &app) : m_app(app) {}

private:
    [[maybe_unused]] AppState &m_app;
};
