/*
 * Sends one request to the brain and, if it streams, passes each piece to speech and to the
 * scope's listener until a stop is requested.
 */
#include "Agent/Loop/BrainQuestion.h"

#include "Voice/Brains/BrainService.h"
#include "Voice/Speaking/SpeculativeTTS.h"

using ChatCompletionsClient::ClientError;

QCoro::Task<ChatCompletionsClient::ChatResult> RivuderoToolLoop::ask(ChatCompletionsClient::Request request,
                                                                     Streaming streaming, TurnScope scope)
{
    request.timeout = BrainService::of(scope.brain).longestSilence;
    if (streaming == Streaming::Yes) {
        request.onDelta = [onDelta = scope.onDelta, stop = scope.stop,
                           isSpoken = scope.isSpoken](const QString &piece) {
            // Pieces that still arrive after a stop are neither spoken nor shown.
            if (stop.stop_requested())
                return;
            if (isSpoken)
                SpeculativeTTS::feed(piece);
            if (onDelta)
                onDelta(piece);
        };
        request.onRestart = [onRestart = scope.onRestart, stop = scope.stop, isSpoken = scope.isSpoken] {
            if (stop.stop_requested())
                return;
            // What was fed so far belongs to the attempt that is being given up.
            if (isSpoken)
                SpeculativeTTS::abandon();
            if (onRestart)
                onRestart();
        };
    }
    const auto response = co_await ChatCompletionsClient::chatBody(request, scope.stop);
    // Becomes a success with an empty response; other errors go to the caller as they are.
    if (!response && response.error().kind == ClientError::Empty)
        co_return ChatCompletionsClient::Response();
    co_return response;
}
