#include "Agent/Loop/ToolChanges.h"

#include "Platform/Storage/Paths.h"

using namespace Qt::StringLiterals;
using RivuderoToolLoop::ToolChanges;

/// The brain knew of the failure, and usually reached the same in another way.
static bool makesGood(const ToolChanges::Change &later, const ToolChanges::Change &failed)
{
    if (failed.tool->name == u"continue_session") // another order may be for somebody else
        return later.tool == failed.tool && later.order == failed.order;
    return failed.tool->atPath != BrainTool::AtPath::Writes
        || (later.tool->atPath == BrainTool::AtPath::Writes && later.file == failed.file);
}

void ToolChanges::add(const ToolChanges &next)
{
    failed.removeIf([&next](const Change &failure) {
        return std::ranges::any_of(next.done + next.asked,
                                   [&](const Change &later) { return makesGood(later, failure); });
    });
    done << next.done;
    ran << next.ran;
    for (const Change &failure : next.failed) {
        if (std::ranges::find(failed, failure.line, &Change::line) == failed.end()) // a brain may try the same again
            failed << failure;
    }
}

QString RivuderoToolLoop::untold(const ToolChanges &changes, const QString &words, const QString &failures)
{
    QMap<QString, QStringList> files; // by their folders
    QStringList done = changes.ran, failed;
    for (const ToolChanges::Change &change : changes.done) {
        if (change.tool->atPath == BrainTool::AtPath::Writes) {
            const bool isTold = words.contains(change.file, Qt::CaseInsensitive)
                && words.contains(Paths::lastComponent(change.folder), Qt::CaseInsensitive);
            if (QStringList &names = files[change.folder]; !isTold && !names.contains(change.file))
                names << change.file;
        } else if (words.isEmpty() && !change.isCommand) {
            done << change.line.section(u": "_s, 1); // "Open an app: Opened Firefox."
        }
    }
    for (const auto &[folder, names] : files.asKeyValueRange()) {
        if (!names.isEmpty())
            done << u"Wrote %1 in %2."_s.arg(names.join(u", "_s), folder);
    }
    for (const ToolChanges::Change &change : changes.failed)
        failed << change.line;
    if (!failed.isEmpty())
        failed.prepend(u"**%1:**"_s.arg(failures));
    return QString(done.join("\n\n"_L1) + "\n\n"_L1 + failed.join(u"\n• "_s)).trimmed();
}

TurnAnswer RivuderoToolLoop::withChanges(const ToolChanges &changes, TurnAnswer answer)
{
    answer.above = untold(changes);
    if (!changes.done.isEmpty())
        answer.spoken.prepend(u"What you asked for is at least partly done; the chat says what. "_s);
    return answer;
}
