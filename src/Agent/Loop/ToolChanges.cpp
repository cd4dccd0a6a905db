#include "Agent/Loop/ToolChanges.h"

using namespace Qt::StringLiterals;

TurnAnswer RivuderoToolLoop::withChanges(const QStringList &changes, TurnAnswer answer)
{
    if (changes.isEmpty())
        return answer;
    answer.above = u"**Done:**\n• "_s + changes.join(u"\n• "_s);
    answer.spoken.prepend(u"What you asked for is at least partly done; the chat says what. "_s);
    return answer;
}
