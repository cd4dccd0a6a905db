#pragma once

#include <QObject>

class AppState;

/// The assistant's visible status, transcripts and the voice sessions.
class TalkState : public QObject
{
    Q_OBJECT

public:
    explicit TalkState(AppState &app) : m_app(app) {}

private:
    [[maybe_unused]] AppState &m_app;
};
