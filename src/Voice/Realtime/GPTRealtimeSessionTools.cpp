/*
 * Runs the tool calls of the model and decides when it is asked for its next response. A call is
 * noted as pending with the number of its response, planned by the policy and handed to
 * onToolCall, and its output is sent back. When the last pending call of a response is finished, a
 * request is put into m_nextRequest. It stays there until no response is under way and the user is
 * neither speaking nor holding the push-to-talk key.
 */
#include "Voice/Realtime/GPTRealtimeSession.h"

#include "Platform/Json.h"
#include "Platform/Text.h"
#include "Safety/UntrustedContent.h"
#include "Voice/Realtime/RealtimeToolPolicy.h"
#include "Voice/Speaking/RealtimeAudioPlayer.h"

#include <QUuid>

using namespace Qt::StringLiterals;

/// 32 characters, the most that the server takes.
static QString newCallID()
{
    return QUuid::createUuid().toString(QUuid::Id128);
}

static QJsonObject newItem(const QJsonObject &item)
{
    return {{"type"_L1, "conversation.item.create"_L1}, {"item"_L1, item}};
}

static QJsonObject outputItem(const QString &callID, const QString &fencedOutput)
{
    return newItem({{"type"_L1, "function_call_output"_L1}, {"call_id"_L1, callID}, {"output"_L1, fencedOutput}});
}

static QString failure(const QString &tool, QStringView reason)
{
    return UntrustedContent::fence(u"tool_result"_s, u"FAILED: %1 — %2"_s.arg(Text::clipped(tool, 64), reason));
}

void GPTRealtimeSession::handleToolCall(const QJsonObject &event)
{
    const QString callID = event["call_id"_L1].toString(newCallID());
    // A second event with the same ID is ignored, so that its tool doesn't run twice.
    if (m_handledToolCallIDs.contains(callID))
        return;
    m_handledToolCallIDs.insert(callID);
    const QString tool = event["name"_L1].toString();
    // The calls of a cancelled response arrive too, perhaps with their arguments cut short.
    if (m_response == Response::Cancelled)
        return sendJSON(outputItem(callID, failure(tool, u"the user interrupted. Nothing was done.")));
    runToolCall(callID, tool, Json::parse(event["arguments"_L1].toString().toUtf8()).toObject());
}

// Runs calls that the server did not make on this connection. Each is first added to the
// conversation under a new ID, since an output must refer to a call that the server knows. The
// raised number makes them a group of their own, which gets one answer.
void GPTRealtimeSession::repeatToolCalls(const QList<ToolCall> &calls)
{
    if (isAnswering())
        interrupt();
    ++m_responseNumber;
    for (const ToolCall &call : calls) {
        const QString callID = newCallID();
        sendJSON(newItem({{"type"_L1, "function_call"_L1},
                          {"call_id"_L1, callID},
                          {"name"_L1, call.tool},
                          {"arguments"_L1, QString::fromUtf8(Json::text(call.args))}}));
        runToolCall(callID, call.tool, call.args);
    }
}

void GPTRealtimeSession::runToolCall(const QString &callID, const QString &tool, const QJsonObject &args)
{
    // Noted before the plan is checked, because finishToolCall() asks for a response only for a
    // call that it finds here. A refused call would otherwise get its failure text but no spoken
    // answer.
    m_pendingToolCalls.insert(callID, m_responseNumber);
    const auto plan = RealtimeToolPolicy::plan(tool, args);
    if (!plan || !onToolCall)
        return finishToolCall(callID, failure(tool, u"no such tool in this conversation. Nothing was done."));

    const std::stop_token stop = m_connection.token();
    const auto showBusy = [this, stop, callID, line = plan->busyLine] {
        // While the approval gate decided, the user may have cancelled, or begun the next question.
        if (stop.stop_requested() || line.isEmpty() || m_pttHolding || m_isUserSpeaking
            || !m_pendingToolCalls.contains(callID))
            return;
        setState(State::Thinking);
        report(line);
    };
    onToolCall({tool, plan->args, m_responseNumber, showBusy, stop}).then([this, stop, callID](const QString &output) {
        if (!stop.stop_requested())
            finishToolCall(callID, output);
    });
}

void GPTRealtimeSession::finishToolCall(const QString &callID, const QString &fencedOutput)
{
    // Sent for a cancelled call too, so that the call doesn't stay without an output in the
    // conversation.
    sendJSON(outputItem(callID, fencedOutput));
    const auto call = m_pendingToolCalls.constFind(callID);
    if (call == m_pendingToolCalls.cend())
        return; // cancelled meanwhile
    // Copied, because erasing the entry invalidates the iterator.
    const int response = *call;
    m_pendingToolCalls.erase(call);
    // Calls that were made together get one answer together.
    if (m_pendingToolCalls.values().contains(response))
        return;
    // A request that is already queued keeps its members. An empty object counts as a request too,
    // as only an unset optional means that none is due.
    m_nextRequest = m_nextRequest.value_or(QJsonObject());
    sendDueResponseRequest();
}

void GPTRealtimeSession::sendDueResponseRequest()
{
    // The request stays queued here, so this has to be called again once the obstacle is gone.
    if (!m_nextRequest || m_response != Response::None || m_pttHolding || m_isUserSpeaking)
        return;
    QJsonObject request = *std::exchange(m_nextRequest, {});
    request["type"_L1] = "response.create"_L1;
    m_response = Response::Requested;
    m_hasFailed = false;
    sendJSON(request);
}

bool GPTRealtimeSession::isAnswering() const
{
    // Playback may go on after the server has finished its response, so the state of the response
    // alone is not enough.
    return m_state == State::Speaking || m_audioPlayer->hasPendingPlayback() || isResponseComing();
}

bool GPTRealtimeSession::isResponseAwaited() const
{
    return m_response == Response::Requested || m_response == Response::RequestCancelled;
}

bool GPTRealtimeSession::isResponseComing() const
{
    // A cancelled request is still awaited from the server, but no answer will be heard from it,
    // so it is missing here.
    return m_nextRequest || m_response == Response::Requested || m_response == Response::Active;
}
