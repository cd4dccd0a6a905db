/*
 * Builds the address of the realtime server and the session.update message that sets up a
 * connection. The message joins the persona, the fixed instructions and the live state into one
 * text, and adds the tools and the sound settings for both directions. Nothing is kept between
 * calls, so the same choices give the same message.
 */
#include "Voice/Realtime/RealtimeConfiguration.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;

static QJsonObject soundFormat()
{
    return {{"type"_L1, "audio/pcm"_L1}, {"rate"_L1, 24000}};
}

static QJsonValue turnDetection(bool serverFindsTurns)
{
    if (!serverFindsTurns)
        return QJsonValue::Null; // null switches detection off; without the member it would stay on
    return QJsonObject{{"type"_L1, "server_vad"_L1},    {"threshold"_L1, 0.4},        {"prefix_padding_ms"_L1, 300},
                       {"silence_duration_ms"_L1, 450}, {"create_response"_L1, true}, {"interrupt_response"_L1, true}};
}

QUrl RealtimeConfiguration::address(const QString &api)
{
    QUrl address(api + "/realtime?model="_L1 + model);
    // Only plain http leads to an unencrypted connection; any other scheme becomes wss.
    address.setScheme(address.scheme() == "http"_L1 ? u"ws"_s : u"wss"_s);
    return address;
}

QJsonObject RealtimeConfiguration::audioOutput(const std::optional<QString> &voice)
{
    QJsonObject output{{"format"_L1, soundFormat()}};
    // Without a choice the member is left out, so the message names no voice. "nova" becomes
    // "marin", while "cedar" would pass unchanged.
    if (voice)
        output["voice"_L1] = Text::isAmong(*voice, {u"fable", u"onyx", u"nova"}) ? u"marin"_s : *voice;
    return output;
}

QJsonObject RealtimeConfiguration::sessionUpdate(const Choices &choices)
{
    QString instructions = choices.persona + fixedInstructions();
    // An empty state leaves out the heading too, so that the model isn't told of an authoritative
    // state with nothing in it.
    if (!choices.liveState.isEmpty()) {
        instructions +=
            u"\n\nLIVE BRILLHAVEN STATE (authoritative; refresh via read_notch_state):\n%1\n"_s.arg(choices.liveState);
    }

    const QJsonObject input{
        {"format"_L1, soundFormat()},
        {"transcription"_L1, QJsonObject{{"model"_L1, "gpt-transcribe"_L1}, {"languages"_L1, QJsonArray{"en"_L1}}}},
        {"turn_detection"_L1, turnDetection(choices.serverFindsTurns)},
    };
    const QJsonObject session{
        {"type"_L1, "realtime"_L1},
        {"model"_L1, model},
        {"output_modalities"_L1, QJsonArray{"audio"_L1}},
        {"instructions"_L1, instructions},
        {"tool_choice"_L1, "auto"_L1},
        {"tools"_L1, tools()},
        {"audio"_L1, QJsonObject{{"input"_L1, input}, {"output"_L1, audioOutput(choices.voice)}}},
    };
    return {{"type"_L1, "session.update"_L1}, {"session"_L1, session}};
}
