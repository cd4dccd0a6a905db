#include "Agent/Loop/BrainMessages.h"

using namespace Qt::StringLiterals;

QJsonArray BrainMessages::opening(const QString &prompt, const QJsonArray &prior, qsizetype kept,
                                  const QString &userText)
{
    QJsonArray messages;
    messages << QJsonObject{{"role"_L1, "system"_L1}, {"content"_L1, prompt}};
    for (qsizetype index = std::max<qsizetype>(prior.size() - kept, 0); index < prior.size(); ++index)
        messages << prior[index];
    messages << QJsonObject{{"role"_L1, "user"_L1}, {"content"_L1, userText}};
    return messages;
}

QJsonObject BrainMessages::assistantToolCallMessage(const QString &content,
                                                    const QList<ChatCompletionsClient::ToolCall> &calls)
{
    QJsonArray entries;
    for (const ChatCompletionsClient::ToolCall &call : calls) {
        // Servers that parse the history refuse all of it for one call with broken arguments.
        const QString arguments = call.arguments.isEmpty() ? u"{}"_s : call.argumentsJSON;
        const QJsonObject function{{"name"_L1, call.name}, {"arguments"_L1, arguments}};
        entries << QJsonObject{{"id"_L1, call.id}, {"type"_L1, "function"_L1}, {"function"_L1, function}};
    }
    return {{"role"_L1, "assistant"_L1},
            {"content"_L1, content.isEmpty() ? QJsonValue() : content},
            {"tool_calls"_L1, entries}};
}

QJsonObject BrainMessages::toolResult(const QString &callID, const QString &content)
{
    return {{"role"_L1, "tool"_L1}, {"tool_call_id"_L1, callID}, {"content"_L1, content}};
}
