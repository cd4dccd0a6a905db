#pragma once

#include <QObject>

class AppState;

/// Voice and display settings as the views show them.
class PresentationState : public QObject
{
    Q_OBJECT

public:
    explicit PresentationState(AppState &app) : m_app(app) {}

private:
    [[maybe_unused]] AppState &m_app;
};
