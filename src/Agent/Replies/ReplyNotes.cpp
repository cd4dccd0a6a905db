#include "Agent/Replies/ReplyNotes.h"

#include "Platform/Expression.h"

using namespace Qt::StringLiterals;

QString RivuderoToolLoop::withNotes(const ChatCompletionsClient::Response &response,
                                    const ChatCompletionsClient::Brain &brain)
{
    QString text = response.content.trimmed();
    if (text.isEmpty())
        return text;
    if (response.isCutOff) {
        static const Expression fence(uR"((?m)^\s*```)");
        if (text.count(fence) % 2 == 1)
            text += "\n```"_L1;
        text += u"\n\n%1"_s.arg(cutOffNote);
    }
    const QString model = brain.model.section(u'/', -1);
    if (response.isBlind)
        text += u"\n\n%1 can't see pictures. Choose another brain in Settings → Brain to ask about one."_s.arg(model);
    if (!response.hasReadAll)
        text +=
            u"\n\n%1 has read only the beginning and the end of this: more does not fit into its window."_s.arg(model);
    return text;
}
