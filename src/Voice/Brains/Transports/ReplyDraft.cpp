#include "Voice/Brains/Transports/ReplyDraft.h"

#include "Platform/Expression.h"
#include "Platform/Json.h"

#include <QUuid>

using namespace ChatCompletionsClient;
using namespace Qt::StringLiterals;

// Far more than the tokens that we ask for: a server that gets here ignores our limit, and may never end.
constexpr qsizetype longestText = 200'000;
constexpr qsizetype longestCalls = 400'000;
constexpr qsizetype mostCalls = 64;

static ToolCall finished(ToolCall call)
{
    if (call.id.isEmpty()) // the tool's result must name the call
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
    m_textSize += piece.size();
    if (m_textSize > longestText)
        return fail(u"The reply grew far longer than was asked for, so it was broken off."_s);
    const ThoughtFilter::Words words = m_thoughts.add(piece);
    if (words.isRestart) {
        m_text.clear();
        const OrchestratorBrainScope::Binding binding(m_request.brain);
        if (m_request.onRestart)
            m_request.onRestart();
    }
    say(words.text);
}

void ReplyDraft::say(const QString &piece)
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

void ReplyDraft::complete()
{
    if (std::exchange(m_isComplete, true))
        return;
    // A model that never marked the end of its thoughts has written its answer among them, so they are shown.
    const QString rest = m_thoughts.finish();
    if (!m_thoughts.isThinking() || (!m_isCutOff && m_calls.isEmpty()))
        say(rest);
}

void ReplyDraft::addThought(const QString &piece)
{
    if (m_apart.size() + piece.size() <= longestText)
        m_apart += piece;
}

/// Whether name and arguments are complete: some services give all calls the same number and no id.
static bool isWhole(const ToolCall &call)
{
    return !call.name.isEmpty() && Json::parse(call.argumentsJSON.toUtf8()).isObject();
}

void ReplyDraft::addToCall(int slot, const QString &id, const QString &name, const QString &arguments,
                           const QJsonObject &extra)
{
    m_callsSize += id.size() + name.size() + arguments.size();
    if (m_callsSize > longestCalls)
        return fail(u"The brain's tool calls grew too long, so none of them was run."_s);
    const auto known = m_callBySlot.constFind(slot);
    const auto beginsAnother = [&](const ToolCall &call) {
        return !name.isEmpty() && (id.isEmpty() ? !arguments.isEmpty() && isWhole(call) : id != call.id);
    };
    if (known == m_callBySlot.cend() || beginsAnother(m_calls[*known])) {
        if (m_calls.size() == mostCalls)
            return fail(u"The brain asked for over %1 tools at once, so none of them was run."_s.arg(mostCalls));
        m_callBySlot[slot] = m_calls.size();
        m_calls << ToolCall{.id = id};
    }
    ToolCall &call = m_calls[m_callBySlot[slot]];
    if (!name.isEmpty())
        call.name = name;
    call.argumentsJSON += arguments;
    if (!extra.isEmpty())
        call.extra = extra;
}

void ReplyDraft::decline()
{
    fail(hasText() ? u"The brain declined to go on with this answer."_s : u"The brain declined to answer."_s);
}

Response ReplyDraft::response() const
{
    // A server that doesn't know a model's end mark sends it as text: "<|im_end|>", "</s>".
    static const Expression endMark(
        uR"(\s*(?:<\|(?:im_end|end|eot_id|eom_id|return|endoftext|end_of_text)\|>|<end_of_turn>|</s>)\s*\z)");
    Response response{.content = QString(m_text).remove(endMark), .isCutOff = m_isCutOff};
    if (!m_calls.isEmpty())
        response.thoughts = m_apart;
    for (const ToolCall &draft : m_calls)
        response.toolCalls << finished(draft);
    return response;
}
