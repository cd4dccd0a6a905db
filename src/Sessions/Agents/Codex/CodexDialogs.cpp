/*
 * Decides whether a running Codex may still show a question from before its first prompt. Two
 * signs must come together to rule that out: a trust entry for the folder in config.toml, and
 * enough fresh thread locks for this Codex and the later ones that share its home. If either is
 * missing the answer is yes, so a doubt counts as a dialog.
 */
#include "Sessions/Agents/Codex/CodexDialogs.h"

#include "Platform/Expression.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Files.h"
#include "Sessions/AgentPlaces.h"
#include "Sessions/Projects/ProjectFolders.h"

#include <QDir>

using namespace Qt::StringLiterals;

static QDateTime startOf(const AgentSession &card, const Platform &platform)
{
    return platform.processes->status(card.cliPidOrZero()).value_or(Processes::Status()).startedAt;
}

static QString codexHomeOf(const AgentSession &card, const Platform &platform)
{
    return AgentPlaces::folderOf(LiveAgentKind::Codex, card.cliPidOrZero(), platform);
}

// Any level counts, even one that isn't "trusted": an entry of either sort shows that the question
// was answered.
static bool trusts(const QString &codexHome, const QString &folder)
{
    // [projects."/home/me/lantern"]
    // trust_level = "trusted"
    const QRegularExpression entry =
        Expression::compile(uR"((?m)^\[projects\."%1"\]\s*trust_level\s*=)"_s.arg(QRegularExpression::escape(folder)));
    // A file that can't be read counts as empty, and so as no entry.
    return QString::fromUtf8(Files::read(codexHome + "/config.toml"_L1).value_or(QByteArray())).contains(entry);
}

/// Codex begins a thread once its dialogs are answered, and locks a file for it. That does not say whose thread it
/// is, so each Codex that was started later must have one too.
static bool hasBegunThread(const QString &codexHome, const AgentSession &card, const QList<AgentSession> &running,
                           const Platform &platform)
{
    const QDateTime start = startOf(card, platform);
    const auto threads =
        std::ranges::count_if(QDir(codexHome + "/thread-writer-locks"_L1).entryInfoList({u"*.lock"_s}, QDir::Files),
                              [&](const QFileInfo &lock) { return lock.lastModified() >= start; });
    // The card counts itself if it is among `running`. With Codexes started at 10:00 and 10:05,
    // the first needs two locks from 10:00 on, the second one lock from 10:05 on.
    const auto claimants = std::ranges::count_if(running, [&](const AgentSession &other) {
        return other.source == card.source && startOf(other, platform) >= start
            && codexHomeOf(other, platform) == codexHome;
    });
    return threads >= claimants;
}

bool CodexDialogs::mayShow(const AgentSession &card, const QList<AgentSession> &running, const Platform &platform)
{
    const QString &home = platform.folders.home;
    const QString codexHome = codexHomeOf(card, platform);
    const bool isTrusted = trusts(codexHome, card.cwd)
        || trusts(codexHome, ProjectFolders::nearestProjectRoot(card.cwd, home).value_or(card.cwd));
    return !isTrusted || !hasBegunThread(codexHome, card, running, platform);
}
