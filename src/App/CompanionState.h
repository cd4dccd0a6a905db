#pragma once

#include <QObject>

class AppState;

/// Name, avatar and window of the companion.
class CompanionState : public QObject
{
    Q_OBJECT

public:
    explicit CompanionState(AppState &app) : m_app(app) {}

private:
    [[maybe_unused]] AppState &m_app;
};
