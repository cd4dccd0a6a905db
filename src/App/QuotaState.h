#pragma once

#include <QObject>

class AppState;

/// How much of each model subscription is used.
class QuotaState : public QObject
{
    Q_OBJECT

public:
    explicit QuotaState(AppState &app) : m_app(app) {}

private:
    [[maybe_unused]] AppState &m_app;
};
