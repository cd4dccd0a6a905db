#pragma once

#include <QObject>

class AppState;

/// The chat with the assistant, its composer and what it asks back.
class ChatState : public QObject
{
    Q_OBJECT

public:
    explicit ChatState(AppState &app) : m_app(app) {}

private:
    [[maybe_unused]] AppState &m_app;
};
