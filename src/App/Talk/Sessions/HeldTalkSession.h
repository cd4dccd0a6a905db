#pragma once

#include "Platform/StopScope.h"

#include <QCoroTask>
#include <QString>

#include <functional>
#include <optional>

/// What the two sessions share that make a turn of one hold of the key. They show nothing themselves: all goes to
/// their owner through the callbacks, on the main thread.
class HeldTalkSession
{
public:
    using TextCallback = std::function<void(const QString &)>;

    bool isActive() const { return m_isActive; }
    /// Cuts off what it is saying. The turn counts as answered.
    void silence() { m_speech.stop(); }

    TextCallback onStatusMessage = [](const QString &) {};
    std::function<void()> onPTTRelease = [] {};
    /// An empty text means that nothing will be sent.
    TextCallback onUserTranscript = [](const QString &) {};
    /// The reply as the chat shows it.
    TextCallback onAssistantTranscript = [](const QString &) {};
    std::function<void(float)> onAudioLevel = [](float) {};
    std::function<void(float)> onMicLevel = [](float) {};
    std::function<QCoro::Task<QString>(QString)> onAgentTurn;

    static constexpr QStringView readyLine = u"Ready — hold Right ⌘ to talk";
    static constexpr QStringView mutedLine = u"Ready — replies muted";
    static constexpr QStringView cancelledLine = u"Cancelled — hold Right ⌘ to talk";

    static QString engineName();
    /// Starts the chosen recognizer, so that it is up by the release.
    static void warmTalkSTT();
    /// Those to the brain and to the services that speak.
    static void warmConnections();

protected:
    /// If `display` is empty, so is `spoken`.
    struct Reply
    {
        QString display;
        QString spoken;
        static Reply of(const QString &reply);
    };

    /// Deletes the file, whichever way that ends. Empty if nothing was recognised, or the turn was stopped.
    [[nodiscard]] QCoro::Task<QString> transcribe(QString wavPath, std::stop_token stop);
    /// Until it has been said, or the turn is stopped. Answers with the reason if it could not be heard.
    [[nodiscard]] QCoro::Task<std::optional<QString>> speakAloud(QString text, std::stop_token stop);
    static void deleteRecording(const QString &wavPath);

    bool m_isActive = false;
    StopScope m_speech;
    StopScope m_turn; ///< stopped first by whatever ends or replaces a turn
};
