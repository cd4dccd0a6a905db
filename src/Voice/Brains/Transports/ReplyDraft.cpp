#include "Voice/Brains/Transports/ReplyDraft.h"

#include "Platform/Json.h"

#include <QUuid>

using namespace ChatCompletionsClient;
using namespace Qt::StringLiterals;

// Far beyond any number of tokens that we ask for: a server that gets here ignores it, and may never end.
constexpr qsizetype longestText = 200'000;
constexpr qsizetype longestCalls = 400'000;
constexpr qsizetype mostCalls = 64;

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
    if (m_text.size() + piece.size() > longestText)
        return fail(u"The reply grew far longer than was asked for, so it was broken off."_s);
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
    m_callsSize += id.size() + name.size() + arguments.size();
    if (m_callsSize > longestCalls)
        return fail(u"The brain's tool calls grew too long, so none of them was run."_s);
    const auto known = m_callBySlot.constFind(slot);
    if (known == m_callBySlot.cend() || (!id.isEmpty() && !name.isEmpty() && id != m_calls[*known].id)) {
        if (m_calls.size() == mostCalls)
            return fail(u"The brain asked for over %1 tools at once, so none of them was run."_s.arg(mostCalls));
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
