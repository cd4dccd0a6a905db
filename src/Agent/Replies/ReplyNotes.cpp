#include "Agent/Replies/ReplyNotes.h"

#include <QStringList>

using namespace Qt::StringLiterals;

TurnAnswer RivuderoToolLoop::withNotes(const ChatCompletionsClient::Response &response,
                                       const ChatCompletionsClient::Brain &brain)
{
    const QString text = response.content.trimmed();
    if (text.isEmpty())
        return {};
    const QString model = brain.model.section(u'/', -1);
    QStringList notes;
    if (response.isCutOff)
        notes << u"The answer was cut off here at the length limit. Say “go on” for the rest."_s;
    if (response.isBlind)
        notes << u"%1 can't see pictures. Choose another brain in Settings → Brain to ask about one."_s.arg(model);
    if (!response.hasReadAll)
        notes << u"%1 has read only the beginning and the end of this: more does not fit into its window."_s.arg(model);
    if (!response.standIn.isEmpty())
        notes << u"Codex is busy: %1 has answered this with your Platform key."_s.arg(response.standIn);
    TurnAnswer answer = TurnAnswer::written(text);
    answer.below = notes.join("\n\n"_L1);
    return answer;
}
