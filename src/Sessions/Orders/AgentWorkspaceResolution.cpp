#include "Sessions/AgentWorkspacePolicy.h"

#include "Platform/Expression.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Storage/UserFolders.h"
#include "Platform/Text.h"
#include "Sessions/Projects/ProjectFolders.h"
#include "Sessions/Questions/SessionQuery.h"
#include "Sessions/SessionOrder.h"

#include <QDir>
#include <QFileInfo>

#include <future>
#include <thread>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr auto probeLimit = 1250ms;
constexpr qsizetype leastFolderScore = 20;

/// An empty result once the limit is over. Each has a thread of its own: probes that hang would fill a pool.
template<typename Work>
std::invoke_result_t<Work> timedFS(Work work)
{
    std::packaged_task<std::invoke_result_t<Work>()> probe(std::move(work));
    auto result = probe.get_future();
    std::thread thread(std::move(probe));
    if (result.wait_for(probeLimit) != std::future_status::ready) {
        thread.detach();
        return {};
    }
    thread.join();
    return result.get();
}

bool directoryExists(const QString &path)
{
    return timedFS([path] { return QFileInfo(path).isDir(); });
}

/// Without the hidden ones.
QStringList listDirectoryNames(const QString &path)
{
    return timedFS([path] { return QDir(path).entryList(QDir::Dirs | QDir::NoDotAndDotDot, QDir::Name); });
}

QStringList projectTokens(const QString &name, const QString &leaf)
{
    static const Expression separator(uR"([-_ ])");
    QStringList tokens;
    for (const QString &input : {name, leaf}) {
        const QString text = SessionQuery::inOneSpelling(input.trimmed().toLower());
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
    const QString spoken = SessionQuery::inOneSpelling(name.toLower()).replace(u'-', u' ');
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

struct Place
{
    QString name; ///< in lower case, without what parts its words
    bool isSurelyFolder = false; ///< "in the notes folder", "the Claude in notes"
};

constexpr QStringView partsOfAnyProject =
    u"app build checkout code comments config debug dev docs einstellungen errors examples home log login logs main "
    "master menu notes options preferences production profile release review scripts search settings signup specs src "
    "staging test tests utils";
constexpr QStringView waysOfWork =
    u"addition advance background batches bold bulk cache caps color dark depth detail deutsch english englisch fact "
    "french full future general german isolation italics lowercase memory minutes order parallel particular place "
    "practice progress reverse seconds sequence short spanish sync theory time turn uppercase";
constexpr QStringView languages =
    u"ada assembly awk bash basic c clojure cpp crystal css csv cython dart elixir elm erlang fortran go golang graphql "
    "groovy haskell html java javascript json julia kotlin latex less lisp lua markdown matlab nim ocaml pascal perl php "
    "powershell prolog python r ruby rust sass scala scheme scss shell solidity sql swift toml typescript wasm xml yaml "
    "zig";
constexpr QStringView widespreadPrograms =
    u"android angular chrome chromium cmake django docker edge electron emacs excel figma firefox flask flutter git "
    "github gitlab grafana ios jenkins jira kafka kubernetes laravel linux macos mongo mongodb mysql nginx node notion "
    "postgres postgresql qml qt rails react redis safari slack sqlite svelte tailwind terraform unity vim vscode vue "
    "windows";

/// "Fix the typo in settings", "squash them in order" and "rewrite it in rust" name no project, though there may be one
/// called so.
bool isEverydayWord(const QString &name)
{
    return std::ranges::any_of(std::array{partsOfAnyProject, waysOfWork, languages, widespreadPrograms},
                               [&](QStringView words) { return Text::containsWord(words, name); });
}

/// The names in a project, without endings. What lies deep down is left out.
QStringList partsOf(const QString &project)
{
    return timedFS([project] {
        QStringList parts, folders{project};
        for (int level = 0; level < 3; ++level) {
            QStringList deeper;
            for (const QString &folder : folders) {
                for (const QFileInfo &entry : QDir(folder).entryInfoList(QDir::AllEntries | QDir::NoDotAndDotDot)) {
                    parts << entry.baseName();
                    if (entry.isDir() && !entry.isSymLink() && entry.fileName() != "node_modules"_L1)
                        deeper << entry.filePath();
                }
            }
            folders = deeper;
        }
        return parts;
    });
}

/// "In the notes" speaks of notes, and "in harbour", "in the notes folder" or "in the folder notes" of a folder.
QList<Place> placesInClause(const QString &clause)
{
    constexpr qsizetype mostWords = 4;
    static constexpr QStringView folders[] = {u"folder", u"directory",  u"repo",
                                              u"ordner", u"repository", u"verzeichnis"};
    const QStringList words = SessionQuery::wordsOf(clause);
    QList<Place> places;
    for (qsizetype index = 0; index < words.size(); ++index) {
        const bool isGerman = words[index] == "im"_L1; // "in the"
        if (!isGerman && !Text::isAmong(words[index], {u"in", u"inside", u"into", u"within"}))
            continue;
        const bool hasArticle = Text::isAmong(words.value(index + 1), {u"the", u"my", u"our", u"that"});
        const bool isAgentThere = index > 0
            && (LiveAgentKinds::mentionedIn(words[index - 1])
                || Text::isAmong(words[index - 1], {u"agent", u"one", u"session", u"terminal", u"window"}));
        const qsizetype begin = index + 1 + hasArticle;
        const bool isFolderFirst = Text::isAmong(words.value(begin), folders);
        QString name;
        for (qsizetype next = begin + isFolderFirst; next < std::min(words.size(), begin + 1 + mostWords); ++next) {
            name += words[next];
            const bool isCalledFolder = isFolderFirst || Text::isAmong(words.value(next + 1), folders)
                || Text::isAmong(words.value(next + 1), {u"project", u"projekt"});
            const bool isBare = !hasArticle && !isGerman;
            if (isCalledFolder || (isBare && (isAgentThere || !isEverydayWord(name))))
                places << Place{name, isCalledFolder || (isBare && isAgentThere)};
        }
    }
    return places;
}

/// Not "nobody can log in. Harbour is down".
QList<Place> placesIn(const QString &text)
{
    static const Expression end(uR"([.,;:!?()]+(?=\s|$)|\n|⏎)");
    QList<Place> places;
    for (const QString &clause : text.split(end))
        places << placesInClause(clause);
    return places;
}

std::optional<QString> bestNamedFolder(const QString &corpus, const QString &home)
{
    std::optional<QString> best;
    qsizetype bestScore = leastFolderScore - 1;
    for (const QString &root : usualRoots(home)) {
        for (const QString &name : listDirectoryNames(root)) {
            if (const qsizetype score = folderScore(name, corpus); score > bestScore) {
                bestScore = score;
                best = root + u'/' + name;
            }
        }
    }
    return best;
}

} // namespace

std::optional<QString> AgentWorkspacePolicy::firstExistingDirectory(const QString &text, const QString &home)
{
    static const Expression mention(uR"((?<![^\s"'`])(?:/Users/|/home/|~/)[^\s"'`]+)");
    static const Expression punctuation(uR"([.,);:\]]+$)");
    for (const QRegularExpressionMatch &match : mention->globalMatch(text)) {
        QString path = Paths::standardized(match.captured().remove(punctuation), home);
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
    static const Expression rest(uR"((?s)(?<!\S)(["'`]?)(~?/.+)\1$)");
    const QRegularExpressionMatch match = rest->match(text.trimmed());
    const QString path = Paths::standardized(match.captured(2), home);
    return match.hasMatch() && directoryExists(path) ? std::optional(path) : std::nullopt;
}

std::optional<QString> AgentWorkspacePolicy::placeNamedIn(const QString &text, const QList<AgentSession> &sessions,
                                                          const QString &workspace, const QString &home)
{
    // "Copy the colours from ~/code/quay", "do it like in quay", "not in quay": there no work is to be done.
    static const Expression model(
        uR"((?i)(?<!\S)(?:not(?:\s+the\s+\w+)?(?=\s+in\s)|nicht(?=\s+im?\s)|from|like|than|as|against|with|use|read|see|diff|compare|(?:did|does|(?:we|they|i)\s+(?:do|have|had|used?))(?:\s+(?:it|this|that))?|wie|als|aus)\s+(?:in\s+)?\S+)");
    static const Expression quotedSentence(uR"((?<!\S)\x22(?=\S)[^\x22\n]*\sin\s[^\x22\n]*\x22)");
    // "Keep it in orchard" tells the running agent what to do with something that it has.
    static const Expression itsPlace(
        uR"((?i)\b(?:put|keep|leave|save|store|hold|wrap|(?:re)?write|port|translate|convert)\s+(?:it|this|that|them|these|those)\s+in(?:to)?\s+(?!(?:the|my|our|that|folder)\b)\w\S*)");
    const QString request = QString(text).remove(quotedSentence).remove(model).remove(itsPlace);
    if (auto path = firstExistingDirectory(request, home))
        return path;
    const QList<Place> places = placesIn(request);
    if (places.isEmpty())
        return std::nullopt;
    const auto placeCalled = [&](const QString &name) {
        return std::ranges::find(places, SessionQuery::wordsOf(name).join(QString()), &Place::name);
    };
    const auto isMeant = [&](const QString &name) { return placeCalled(name) != places.end(); };
    if (!workspace.isEmpty() && std::ranges::any_of(listDirectoryNames(workspace), isMeant))
        return std::nullopt;
    // "In parser" means that of the agent's own project, if it has one.
    const auto unlessPartOfWorkspace = [&](const QString &folder) {
        const QString name = Paths::lastComponent(folder);
        const auto place = placeCalled(name);
        const bool isPart = !workspace.isEmpty() && folder != workspace && place != places.end()
            && !place->isSurelyFolder && partsOf(workspace).contains(name, Qt::CaseInsensitive);
        return isPart ? std::nullopt : std::optional(folder);
    };

    for (const AgentSession &card : SessionOrder::newestFirst(sessions)) {
        const QString folder = Paths::standardized(card.cwd, home);
        if (!card.isSubagent() && !card.isPersonaCard() && !isWeakWorkspace(folder, home)
            && (isMeant(card.projectName) || isMeant(Paths::lastComponent(folder))) && directoryExists(folder))
            return unlessPartOfWorkspace(folder);
    }
    for (const QString &root : usualRoots(home)) {
        for (const QString &name : listDirectoryNames(root)) {
            const QString folder = root + u'/' + name;
            if (const auto place = placeCalled(name); place != places.end()
                && (place->isSurelyFolder || ProjectFolders::nearestProjectRoot(folder, home) == folder))
                return unlessPartOfWorkspace(folder);
        }
    }
    return std::nullopt;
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
    const QString corpus = SessionQuery::inOneSpelling(joined.toLower());
    if (auto ofSession = folderOfNamedSession(corpus, std::move(sessions), home))
        return ofSession;
    return bestNamedFolder(corpus, home);
}
