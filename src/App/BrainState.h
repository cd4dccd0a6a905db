#pragma once

#include <QObject>

class AppState;

/// Language models: the chosen one, the others, and their credentials.
class BrainState : public QObject
{
    Q_OBJECT

public:
    explicit BrainState(AppState &app) : m_app(app) {}

private:
    [[maybe_unused]] AppState &m_app;
};
