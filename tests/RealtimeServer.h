#pragma once

#include "Platform/Json.h"
#include "Settings/ProviderAddresses.h"

#include <QPointer>
#include <QUrlQuery>
#include <QWebSocket>
#include <QWebSocketServer>

/// OpenAI's realtime server on the loopback interface. It refuses what that refuses, and takes its place in
/// `ProviderAddresses` when told to. It finds no turns by itself: the test sends those events.
class RealtimeServer : public QObject
{
public:
    struct Reply
    {
        QString words = {}; ///< come with `sound`
        QList<std::pair<QString, QByteArray>> calls = {}; ///< tools and their arguments
        bool staysOpen = false; ///< until `finishResponse` or a cancel
    };

    QByteArray key = "sk-test";
    QByteArray sound = QByteArray(9600, '\x10');
    bool isCutOff = false; ///< it hears nothing more, and nobody is told
    /// Responses are made of these in turn; then they say "Okay."
    QList<Reply> replies;

    QList<QJsonObject> events; ///< all but the sound
    QStringList refusals; ///< the codes of the errors, but for cancels that came too late
    QByteArray buffered; ///< since the last commit or clear
    QList<QByteArray> committed;
    QJsonObject session; ///< of the last update that was taken

    RealtimeServer()
    {
        m_server.listen(QHostAddress::LocalHost);
        connect(&m_server, &QWebSocketServer::newConnection, this, [this] { greet(m_server.nextPendingConnection()); });
    }

    QString api() const { return QStringLiteral("http://127.0.0.1:%1/v1").arg(m_server.serverPort()); }
    void takeOpenAIsPlace() const { ProviderAddresses::current().openAI = api(); }
    bool isConnected() const { return m_client && m_client->isValid(); }
    bool isResponding() const { return m_isResponding; }
    void drop() { m_client->abort(); }

    QList<QJsonObject> received(QStringView type) const
    {
        QList<QJsonObject> found = events;
        found.removeIf([type](const QJsonObject &event) { return event[u"type"].toString() != type; });
        return found;
    }

    void send(const char *type, QJsonObject event = {})
    {
        event[u"type"] = QLatin1String(type);
        if (m_client)
            m_client->sendTextMessage(QString::fromUtf8(Json::text(event)));
    }
    void send(const char *type, const char *name, const QJsonValue &value) { send(type, {{QLatin1String(name), value}}); }
    void sendSound() { send("response.output_audio.delta", "delta", QString::fromLatin1(sound.toBase64())); }
    /// The words of the latest commit or, with `before` 1, of that before it.
    void transcribe(const QString &words, qsizetype before = 0)
    {
        send("conversation.item.input_audio_transcription.completed",
             {{QStringLiteral("transcript"), words}, {QStringLiteral("item_id"), QString::number(committed.size() - before)}});
    }
    void sendError(const char *code, const char *message)
    {
        send("error", "error", object(R"({"code":")" + QByteArray(code) + R"(","message":")" + message + "\"}"));
    }

    void beginResponse()
    {
        const Reply reply = replies.isEmpty() ? Reply{QStringLiteral("Okay.")} : replies.takeFirst();
        m_isResponding = true;
        send("response.created");
        if (!reply.words.isEmpty()) {
            m_hasSpoken = true;
            send("response.output_audio_transcript.delta", "delta", reply.words);
            sendSound();
        }
        for (const auto &[tool, arguments] : reply.calls)
            call(tool, arguments);
        m_words = reply.words;
        if (!reply.staysOpen)
            finishResponse();
    }

    void call(const QString &tool, const QByteArray &arguments)
    {
        m_callIDs << QStringLiteral("call_%1").arg(m_callIDs.size() + 1);
        send("response.function_call_arguments.done", {{QStringLiteral("call_id"), m_callIDs.last()},
                                                       {QStringLiteral("name"), tool},
                                                       {QStringLiteral("arguments"), QString::fromUtf8(arguments)}});
    }

    void finishResponse(const QByteArray &response = R"({"status":"completed"})")
    {
        m_isResponding = false;
        send("response.output_audio_transcript.done", "transcript", m_words);
        send("response.done", "response", object(response));
    }

private:
    static QJsonObject object(const QByteArray &text) { return Json::parse(text).toObject(); }

    void refuse(const char *code, const char *message)
    {
        refusals << QLatin1String(code);
        sendError(code, message);
    }

    void greet(QWebSocket *client)
    {
        client->setParent(this);
        m_client = client;
        m_isResponding = m_hasSpoken = false;
        m_voice = QStringLiteral("alloy");
        const QNetworkRequest request = client->request();
        const QString model = QUrlQuery(request.url()).queryItemValue(QStringLiteral("model"));
        // A wrong key passes the handshake.
        if (request.rawHeader("Authorization") != "Bearer " + key)
            refuse("invalid_api_key", "Incorrect API key provided.");
        else if (request.url().path() != u"/v1/realtime" || !model.startsWith(u"gpt-realtime-2.1"))
            refuse("model_not_found", "The model does not exist.");
        else {
            connect(client, &QWebSocket::textMessageReceived, this, [this, client](const QString &text) {
                if (client == m_client && !isCutOff)
                    answer(object(text.toUtf8()));
            });
            return send("session.created");
        }
        client->close(QWebSocketProtocol::CloseCode(3000));
    }

    void answer(const QJsonObject &event)
    {
        const QString type = event[u"type"].toString();
        if (type == u"input_audio_buffer.append") {
            buffered += QByteArray::fromBase64(event[u"audio"].toString().toLatin1());
            return;
        }
        events << event;
        if (type == u"session.update") {
            update(event[u"session"]);
        } else if (type == u"input_audio_buffer.clear") {
            buffered.clear();
        } else if (type == u"input_audio_buffer.commit") {
            if (buffered.size() < 4800)
                return refuse("input_audio_buffer_commit_empty", "Error committing input audio buffer: buffer too small.");
            committed << std::exchange(buffered, {});
            send("input_audio_buffer.committed", "item_id", QString::number(committed.size()));
        } else if (type == u"response.create") {
            if (m_isResponding)
                return refuse("conversation_already_has_active_response", "Conversation already has an active response.");
            if (isKnownVoice(event[u"response"][u"audio"][u"output"][u"voice"]))
                beginResponse();
        } else if (type == u"response.cancel") {
            if (!m_isResponding)
                return sendError("response_cancel_not_active", "Cancellation failed: no active response found");
            if (!m_words.isEmpty())
                sendSound(); // was on its way
            finishResponse(R"({"status":"cancelled"})");
        } else if (type == u"conversation.item.create") {
            const QJsonValue item = event[u"item"];
            const QString callID = item[u"call_id"].toString();
            if (item[u"type"].toString() == u"function_call" && callID.size() <= 32)
                m_callIDs << callID;
            if (!callID.isEmpty() && !m_callIDs.contains(callID))
                refuse("invalid_tool_call_id", "Tool call ID not found in conversation.");
        } else if (type != u"conversation.item.truncate") {
            refuse("invalid_value", "Invalid value for the type of an event.");
        }
    }

    bool isKnownVoice(const QJsonValue &voice)
    {
        const QString all = QStringLiteral("marin cedar alloy ash ballad coral echo sage shimmer verse");
        if (voice.isUndefined() || all.split(u' ').contains(voice.toString()))
            return true;
        refuse("invalid_value", "Invalid value for the voice.");
        return false;
    }

    void update(const QJsonValue &wanted)
    {
        const QJsonValue voice = wanted[u"audio"][u"output"][u"voice"];
        const QJsonObject transcription = wanted[u"audio"][u"input"][u"transcription"].toObject();
        if (wanted[u"type"].toString() != u"realtime")
            return refuse("missing_required_parameter", "Missing required parameter: 'session.type'.");
        if (transcription.contains(u"language") && transcription.contains(u"languages"))
            return refuse("invalid_value", "Give either language or languages.");
        for (const QJsonValue &tool : wanted[u"tools"].toArray()) {
            if (!tool[u"name"].isString())
                return refuse("missing_required_parameter", "Missing required parameter: a tool's name.");
        }
        if (!isKnownVoice(voice))
            return;
        if (m_hasSpoken && voice.toString(m_voice) != m_voice)
            return refuse("cannot_update_voice", "Cannot update a conversation's voice if assistant audio is present.");
        m_voice = voice.toString(m_voice);
        session = wanted.toObject();
        send("session.updated");
    }

    QWebSocketServer m_server{{}, QWebSocketServer::NonSecureMode};
    QPointer<QWebSocket> m_client;
    QStringList m_callIDs;
    QString m_voice;
    QString m_words;
    bool m_isResponding = false;
    bool m_hasSpoken = false;
};
