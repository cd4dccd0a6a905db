#include "Voice/Brains/Transports/ReplyDraft.h"

#include "Platform/Json.h"

#include <QUuid>

using namespace ChatCompletionsClient;
using namespace Qt::StringLiterals;

static ToolCall finished(ToolCall call)
{
    if (call.id.isEmpty()) // the result of the call must name it
        call.id = u"call_"_s + QUuid::createUuid().toString(QUuid::Id128);
    if (call.name.isEmpty())
        call.name = u"unknown"_s;
    if (call.argumentsJSON.trimmed().isEmpty())
        call.argumentsJSON = u"{}"_s;
    call.arguments = Json::parse(call.argumentsJSON.toUtf8()).toObject();
    return call;
}

void ReplyDraft::addText(const QString &piece)
{
    if (piece.isEmpty())
        return;
    const bool isFirst = m_text.isEmpty();
    m_text += piece;

    const OrchestratorBrainScope::Binding binding(m_request.brain);
    if (isFirst && m_request.onFirstDelta)
        m_request.onFirstDelta();
    if (m_request.onDelta)
        m_request.onDelta(piece);
}

void ReplyDraft::addToCall(int slot, const QString &id, const QString &name, const QString &arguments)
{
    const auto known = m_callBySlot.constFind(slot);
    if (known == m_callBySlot.cend() || (!id.isEmpty() && !name.isEmpty() && id != m_calls[*known].id)) {
        m_callBySlot[slot] = m_calls.size();
        m_calls << ToolCall{.id = id};
    }
    ToolCall &call = m_calls[m_callBySlot[slot]];
    if (!name.isEmpty())
        call.name = name;
    call.argumentsJSON += arguments;
}

void ReplyDraft::decline()
{
    if (!hasText())
        fail(u"The brain declined to answer."_s);
}

Response ReplyDraft::response() const
{
    Response response{.content = m_text};
    QJsonArray rawCalls;
    for (const ToolCall &draft : m_calls) {
        const ToolCall call = finished(draft);
        response.toolCalls << call;
        const QJsonObject function{{"name"_L1, call.name}, {"arguments"_L1, call.argumentsJSON}};
        rawCalls << QJsonObject{{"id"_L1, call.id}, {"type"_L1, "function"_L1}, {"function"_L1, function}};
    }
    response.rawMessage = {{"role"_L1, "assistant"_L1}, {"content"_L1, hasText() ? m_text : QJsonValue()}};
    if (!rawCalls.isEmpty())
        response.rawMessage["tool_calls"_L1] = rawCalls;
    return response;
}
