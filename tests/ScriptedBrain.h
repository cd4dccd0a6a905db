#pragma once

#include "Platform/Json.h"
#include "Settings/BrainSettings.h"

#include "TestServer.h"

/// What a scripted model server answers to one request.
namespace Brain {

inline QByteArray event(const QJsonObject &delta, const QJsonValue &finishReason = {})
{
    const QJsonObject choice{{QStringLiteral("delta"), delta}, {QStringLiteral("finish_reason"), finishReason}};
    return "data: " + Json::text(QJsonObject{{QStringLiteral("choices"), QJsonArray{choice}}}) + "\n\n";
}

/// The beginning of a text, piece by piece, and then that end.
inline TestAnswer begins(const QStringList &pieces, TestAnswer::End end)
{
    TestAnswer answer{.headers = "Content-Type: text/event-stream\r\n", .end = end};
    for (const QString &piece : pieces)
        answer.pieces << event({{QStringLiteral("content"), piece}});
    return answer;
}

inline TestAnswer says(const QStringList &pieces)
{
    TestAnswer answer = begins(pieces, TestAnswer::Complete);
    answer.pieces << event({}, QStringLiteral("stop")) + "data: [DONE]\n\n";
    return answer;
}

inline TestAnswer says(const char *text)
{
    return says(QStringList{QString::fromUtf8(text)});
}

/// The arguments are sent as they stand, and need not be JSON.
inline TestAnswer calls(const QList<std::pair<const char *, QByteArray>> &tools)
{
    using namespace Qt::StringLiterals;
    QJsonArray calls;
    for (const auto &[tool, arguments] : tools) {
        const QJsonObject function{{u"name"_s, QString::fromUtf8(tool)}, {u"arguments"_s, QString::fromUtf8(arguments)}};
        calls << QJsonObject{{u"index"_s, calls.size()},
                             {u"id"_s, u"call_%1"_s.arg(calls.size() + 1)},
                             {u"type"_s, u"function"_s},
                             {u"function"_s, function}};
    }
    TestAnswer answer = begins({}, TestAnswer::Complete);
    answer.pieces << event({{u"tool_calls"_s, calls}}) << event({}, u"tool_calls"_s) + "data: [DONE]\n\n";
    return answer;
}

inline TestAnswer calls(const char *tool, const QByteArray &arguments)
{
    return calls({{tool, arguments}});
}

/// Makes that server the chosen brain.
inline void choose(const TestServer &server)
{
    BrillhavenSettings::llmProvider.set(BrillhavenSettings::LLMProvider::Local);
    BrillhavenSettings::llmLocalBaseURL.set(server.url().toString() + QStringLiteral("v1"));
}

} // namespace Brain
