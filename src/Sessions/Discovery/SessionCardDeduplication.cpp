#include "Sessions/Discovery/SessionCardDeduplication.h"

#include "Platform/Storage/Paths.h"
#include "Sessions/SessionOrder.h"

#include <QSet>

using namespace Qt::StringLiterals;

/// The folder of one of Claude Code's own main sessions; none for any other card.
static std::optional<QString> folderKey(const AgentSession &card, const QString &home)
{
    const QString cwd = card.cwd.trimmed();
    if (card.source != "claude"_L1 || card.isSubagent() || card.hostAppBundleID || !cwd.startsWith(u'/')
        || cwd == "/"_L1)
        return {};
    return Paths::standardized(cwd, home);
}

QList<AgentSession> SessionCardDeduplication::recentCards(QList<AgentSession> cards, const QString &home)
{
    QSet<QString> shownFolders;
    for (const AgentSession &card : std::as_const(cards)) {
        if (const auto folder = folderKey(card, home); folder && card.cliPid > 0)
            shownFolders << *folder;
    }
    cards = SessionOrder::newestFirstThenById(std::move(cards));

    QList<AgentSession> kept;
    for (const AgentSession &card : std::as_const(cards)) {
        if (const auto folder = folderKey(card, home); folder && card.cliPidOrZero() <= 0) {
            if (shownFolders.contains(*folder))
                continue;
            shownFolders << *folder;
        }
        kept << card;
    }
    return kept;
}
