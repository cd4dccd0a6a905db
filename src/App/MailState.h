#pragma once

#include <QObject>

class AppState;

/// E-mail rules, their runs and urgent mail.
class MailState : public QObject
{
    Q_OBJECT

public:
    explicit MailState(AppState &app) : m_app(app) {}

private:
    [[maybe_unused]] AppState &m_app;
};
