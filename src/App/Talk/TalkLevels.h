#pragma once

class AppState;

/// Hands the loudness of both voices to lips, meters and the avatar's body.
class TalkLevels
{
public:
    explicit TalkLevels(AppState &app) : m_app(app) {}

    /// Counts as speech only while the status is `Speaking`.
    void applySpeechLipLevel(float level);
    void applyMicLevel(float level);

    void clearLips();
    /// The lips and both meters.
    void clear();

private:
    bool areMetersSeen() const;

    AppState &m_app;
};
