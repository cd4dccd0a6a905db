#include "Agent/Loop/ToolChanges.h"

using namespace Qt::StringLiterals;

static QString list(QStringView title, const QStringList &lines)
{
    return lines.isEmpty() ? QString() : u"**%1:**\n• "_s.arg(title) + lines.join(u"\n• "_s);
}

QString RivuderoToolLoop::listed(const ToolChanges &changes)
{
    return QString(list(u"What was done", changes.done) + u"\n\n"_s + list(u"Not done", changes.failed)).trimmed();
}

TurnAnswer RivuderoToolLoop::withChanges(const ToolChanges &changes, TurnAnswer answer)
{
    answer.above = listed(changes);
    if (!changes.done.isEmpty())
        answer.spoken.prepend(u"What you asked for is at least partly done; the chat says what. "_s);
    return answer;
}
