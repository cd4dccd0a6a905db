/*
 * Swaps the session's connection for a fresh one before the server's limit is reached. A timer
 * opens a second socket beside the live one, and the messages of that socket drive its own setup.
 * It takes over once the server has confirmed its configuration and the session is at rest; until
 * then the old socket goes on serving the conversation. After the swap the conversation so far is
 * told to the new connection, and the timer starts anew.
 */
#include "Voice/Realtime/GPTRealtimeSession.h"

#include "Platform/Json.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Settings/ProviderAddresses.h"
#include "Voice/Brains/BrainMessage.h"
#include "Voice/Realtime/RealtimeConfiguration.h"
#include "Voice/Realtime/RealtimeSocket.h"
#include "Voice/Realtime/RealtimeUplink.h"

#include <QJsonArray>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

/// The server ends a connection after an hour, also in mid-sentence.
constexpr auto renewalAge = 50min;
constexpr auto renewalPause = 10s;
/// Whoever has left the room is not listened to for longer than that hour.
constexpr auto longestSilence = 20min;

std::unique_ptr<RealtimeSocket> GPTRealtimeSession::openSocket()
{
    QNetworkRequest request(RealtimeConfiguration::address(ProviderAddresses::current().openAI));
    request.setRawHeader("Authorization", "Bearer " + m_apiKey.toUtf8());
    // One listener serves a socket in both of its roles. With m_renewals at 2 and a live socket,
    // the new one gets number 3 and counts as next until moveToNextConnection() raises m_renewals
    // to 3. Without a live socket it gets 2 and is live from the start.
    const auto isNext = [this, number = m_renewals + (m_socket ? 1 : 0)] { return number != m_renewals; };
    RealtimeSocket::Listener listener;
    listener.onMessage = [this, isNext](const QByteArray &text) {
        isNext() ? handleNextIncoming(text) : handleIncoming(text);
    };
    listener.onPong = [this] { notePulse(); };
    listener.onClosed = [this, isNext](const QString &why) {
        if (isNext())
            m_nextSocket.reset();
        else
            resetSession(State::Error, m_lastError.isEmpty() ? why : QString(m_lastError));
    };
    return std::make_unique<RealtimeSocket>(request, listener);
}

void GPTRealtimeSession::renewConnectionInTime()
{
    m_renewal.start(*Platform::current().clock, renewalAge, [this] { renewConnection(); });
}

void GPTRealtimeSession::renewConnection()
{
    Clock &clock = *Platform::current().clock;
    // Set before anything is tried, so that a busy session, a failed attempt or a long silence
    // leads to another try after the pause. A successful move sets the timer back to renewalAge.
    m_renewal.start(clock, renewalPause, [this] { renewConnection(); });
    if (m_nextSocket && m_isNextReady) {
        moveToNextConnection();
        return refreshMicGate();
    }
    // A socket that was not ready within the pause is given up and replaced.
    m_isNextReady = false;
    m_nextSocket.reset();
    if (m_lastWordsAt && clock.elapsed() - *m_lastWordsAt < longestSilence)
        m_nextSocket = openSocket();
}

void GPTRealtimeSession::handleNextIncoming(const QByteArray &text)
{
    const QString type = Json::parse(text)["type"_L1].toString();
    if (type == "session.created"_L1) {
        configureNextConnection();
    } else if (type == "session.updated"_L1) {
        m_isNextReady = true;
        moveToNextConnection();
        refreshMicGate();
    } else if (type == "error"_L1) {
        m_nextSocket.reset();
    }
}

QCoro::Task<> GPTRealtimeSession::configureNextConnection()
{
    // The token is taken before the wait, as the session may end during it. The next socket may be
    // gone by then too.
    const std::stop_token stop = m_connection.token();
    const QString liveState = onNotchContext ? co_await onNotchContext() : QString();
    if (!stop.stop_requested() && m_nextSocket)
        m_nextSocket->send(QString::fromUtf8(Json::text(configuration(liveState, m_voice))));
}

void GPTRealtimeSession::moveToNextConnection()
{
    // The output of a pending tool call needs the call ID that the old connection gave or was
    // told, and tellConversation() passes on only spoken text.
    const bool isAtRest = m_state == State::Listening && !m_pttHolding && !m_isUserSpeaking && !isAnswering()
        && m_pendingToolCalls.isEmpty();
    if (!isAtRest || !m_nextSocket || !m_isNextReady)
        return;
    log(u"[Realtime] moves to a new connection");
    m_uplink->setGate(nullptr);
    m_socket = std::move(m_nextSocket);
    ++m_renewals;
    m_response = {.number = m_response.number};
    m_unansweredPings = 0;
    tellConversation();
    renewConnectionInTime();
}

void GPTRealtimeSession::tellConversation()
{
    if (!onConversation)
        return;
    for (const BrainMessage &message : onConversation()) {
        const bool isUser = message.role == BrainMessage::Role::User;
        const QJsonObject content{{"type"_L1, isUser ? "input_text"_L1 : "output_text"_L1}, {"text"_L1, message.text}};
        const QJsonObject item{{"type"_L1, "message"_L1},
                               {"role"_L1, isUser ? "user"_L1 : "assistant"_L1},
                               {"content"_L1, QJsonArray{content}}};
        sendJSON({{"type"_L1, "conversation.item.create"_L1}, {"item"_L1, item}});
    }
}
