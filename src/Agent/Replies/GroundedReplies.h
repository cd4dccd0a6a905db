#pragma once

#include "Agent/Loop/TurnScope.h"
#include "Language/TurnAnswer.h"
#include "Voice/Brains/BrainMessage.h"

#include <QCoroTask>

// Replies of one request without tools, for questions whose evidence can be handed over whole.
// Every failure ends in a reply too.
namespace RivuderoToolLoop {

[[nodiscard]] QCoro::Task<TurnAnswer> brainstormNewProject(QString userText, QString islandContext,
                                                           QList<BrainMessage> priorMessages, TurnScope scope);
[[nodiscard]] QCoro::Task<TurnAnswer> planFromGroundTruth(QString userText, QString brief,
                                                          QList<BrainMessage> priorMessages, TurnScope scope);
/// Short and streamed. If the stream fails it asks once more, and hands that answer on as one piece.
[[nodiscard]] QCoro::Task<TurnAnswer> fastReply(QString userText, QString liveContext,
                                                QList<BrainMessage> priorMessages, TurnScope scope);

} // namespace RivuderoToolLoop
