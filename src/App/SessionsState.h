#pragma once

#include <QObject>

class AppState;

/// The coding-agent sessions of this machine.
class SessionsState : public QObject
{
    Q_OBJECT

public:
    explicit SessionsState(AppState &app) : m_app(app) {}

private:
    [[maybe_unused]] AppState &m_app;
};
