#include "Agent/Loop/ToolChanges.h"

using namespace Qt::StringLiterals;

QString RivuderoToolLoop::listed(const QStringList &changes)
{
    return changes.isEmpty() ? QString() : u"**Done:**\n• "_s + changes.join(u"\n• "_s);
}

TurnAnswer RivuderoToolLoop::withChanges(const QStringList &changes, TurnAnswer answer)
{
    if (changes.isEmpty())
        return answer;
    answer.above = listed(changes);
    answer.spoken.prepend(u"What you asked for is at least partly done; the chat says what. "_s);
    return answer;
}
