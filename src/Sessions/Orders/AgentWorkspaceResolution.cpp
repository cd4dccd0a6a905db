#include "Sessions/AgentWorkspacePolicy.h"

#include "Language/Spelling.h"
#include "Platform/Expression.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Storage/RemoteFolders.h"
#include "Platform/Storage/UserFolders.h"
#include "Platform/Text.h"
#include "Sessions/SessionOrder.h"

#include <QDir>
#include <QFileInfo>

using namespace Qt::StringLiterals;

namespace {

constexpr qsizetype leastFolderScore = 20;

bool directoryExists(const QString &path)
{
    return RemoteFolders::look(path, [path] { return QFileInfo(path).isDir(); }).value_or(false);
}

/// Without the hidden ones.
QStringList listDirectoryNames(const QString &path)
{
    const auto list = [path] { return QDir(path).entryList(QDir::Dirs | QDir::NoDotAndDotDot, QDir::Name); };
    return RemoteFolders::look(path, list).value_or(QStringList());
}

QStringList projectTokens(const QString &name, const QString &leaf)
{
    static const Expression separator(uR"([-_ ])");
    QStringList tokens;
    for (const QString &input : {name, leaf}) {
        const QString text = Spelling::inOneSpelling(input.trimmed().toLower());
        tokens << text << QString(text).replace(u'-', u' ') << QString(text).replace(u'_', u' ')
               << QString(text).replace(u' ', u'-');
        for (const QString &piece : text.split(separator)) {
            if (Text::isLongerThan(piece, 3))
                tokens << piece;
        }
    }
    tokens.removeIf([](const QString &token) { return !Text::isLongerThan(token, 2); });
    tokens.removeDuplicates();
    return tokens;
}

std::optional<QString> folderOfNamedSession(const QString &corpus, QList<AgentSession> cards, const QString &home)
{
    cards.removeIf([&](const AgentSession &card) {
        return card.isSubagent() || card.isPersonaCard() || AgentWorkspacePolicy::isWeakWorkspace(card.cwd, home);
    });
    for (const AgentSession &card : SessionOrder::newestFirst(std::move(cards))) {
        const QString folder = Paths::standardized(card.cwd, home);
        if (Text::containsAny(corpus, projectTokens(card.projectName, Paths::lastComponent(folder)))
            && directoryExists(folder))
            return folder;
    }
    return std::nullopt;
}

qsizetype folderScore(const QString &name, const QString &corpus)
{
    const QString spoken = Spelling::inOneSpelling(name.toLower()).replace(u'-', u' ');
    qsizetype score = corpus.contains(spoken) ? 40 : 0;
    for (const QString &token : projectTokens(name, name)) {
        if (corpus.contains(token))
            score += std::min<qsizetype>(Text::count(token), 24) + 10;
    }
    return score;
}

QStringList usualRoots(const QString &home)
{
    const UserFolders &usual = UserFolders::shared();
    return {usual.desktop,         usual.documents,  home + "/Developer"_L1,
            home + "/Projects"_L1, home + "/src"_L1, home + "/code"_L1};
}

std::optional<QString> bestNamedFolder(const QString &corpus, const QString &home)
{
    std::optional<QString> best;
    qsizetype bestScore = leastFolderScore - 1;
    for (const QString &folder : AgentWorkspacePolicy::foldersInUsualPlaces(home)) {
        if (const qsizetype score = folderScore(Paths::lastComponent(folder), corpus); score > bestScore) {
            bestScore = score;
            best = folder;
        }
    }
    return best;
}

} // namespace

std::optional<QString> AgentWorkspacePolicy::firstExistingDirectory(const QString &text, const QString &home)
{
    for (const QString &mention : Spelling::pathsIn(text)) {
        QString path = Paths::standardized(mention, home);
        if (directoryExists(path))
            return path;
        do
            path = Paths::parent(path);
        while (path.size() > 1 && !directoryExists(path));
        if (!isWeakWorkspace(path, home))
            return path;
    }
    return std::nullopt;
}

std::optional<QString> AgentWorkspacePolicy::directoryAtEnd(const QString &text, const QString &home)
{
    const QString said = Spelling::quotedPathAtEnd(text);
    const QString path = Paths::standardized(said, home);
    return !said.isEmpty() && directoryExists(path) ? std::optional(path) : std::nullopt;
}

QStringList AgentWorkspacePolicy::foldersInUsualPlaces(const QString &home)
{
    QStringList folders;
    for (const QString &root : usualRoots(home)) {
        for (const QString &name : listDirectoryNames(root))
            folders << root + u'/' + name;
    }
    return folders;
}

std::optional<QString> AgentWorkspacePolicy::resolveWorkspacePathBlocking(const QStringList &texts,
                                                                          QList<AgentSession> sessions,
                                                                          const QString &home)
{
    QStringList lines;
    for (const QString &text : texts)
        lines << text.trimmed();
    lines.removeAll(QString());
    if (lines.isEmpty())
        return std::nullopt;

    const QString joined = lines.join(u'\n');
    if (auto named = firstExistingDirectory(joined, home))
        return named;
    const QString corpus = Spelling::inOneSpelling(joined.toLower());
    if (auto ofSession = folderOfNamedSession(corpus, std::move(sessions), home))
        return ofSession;
    return bestNamedFolder(corpus, home);
}
