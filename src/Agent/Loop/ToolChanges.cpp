#include "Agent/Loop/ToolChanges.h"

using namespace Qt::StringLiterals;
using RivuderoToolLoop::ToolChanges;

static bool makesGood(const ToolChanges::Change &later, const ToolChanges::Change &failed)
{
    if (failed.tool->name == u"continue_session") // another order may be for somebody else
        return later.tool == failed.tool && later.order == failed.order;
    if (failed.tool->atPath == BrainTool::AtPath::Writes)
        return later.tool->atPath == BrainTool::AtPath::Writes && later.file == failed.file;
    return later.tool->topics & failed.tool->topics & ~BrainTool::Topics(BrainTool::Everyday);
}

void ToolChanges::add(const ToolChanges &next)
{
    failed.removeIf([&next](const Change &failure) {
        return std::ranges::any_of(next.done + next.asked,
                                   [&](const Change &later) { return makesGood(later, failure); });
    });
    done << next.done;
    for (const Change &failure : next.failed) {
        if (std::ranges::find(failed, failure.line, &Change::line) == failed.end()) // a brain may try the same again
            failed << failure;
    }
}

static QString list(QStringView title, const QList<ToolChanges::Change> &changes)
{
    QStringList lines;
    for (const ToolChanges::Change &change : changes)
        lines << change.line;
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
