/*
 * Derives a project's display name from whatever is known: a session summary, a title, the paths
 * in a transcript or the working folder. Each source passes over names too general to be useful,
 * such as "Desktop", the user's name or that of an agent, though the folder route falls back to
 * one rather than return nothing. Once all cards have names, `tellApart` compares them across the
 * lists and adds a folder to those that several projects share. It therefore has to run after the
 * names and folders are set.
 */
#include "Sessions/Projects/ProjectNames.h"

#include "Platform/Expression.h"
#include "Platform/Json.h"
#include "Platform/Storage/FileStamp.h"
#include "Platform/Storage/Files.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Sessions/Projects/GitBranchReader.h"
#include "Sessions/Projects/ProjectFolders.h"
#include "Sessions/Projects/ProjectMentions.h"
#include "Settings/CodingAgent.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

static bool isWeakWord(QStringView word, const QString &home)
{
    return word == Paths::lastComponent(home)
        || Text::isAmong(word, {u"Users", u"home", u"Desktop", u"Documents", u"Downloads", u"tmp", u"private", u"var"})
        || std::ranges::any_of(CodingAgents::supported, [word](LiveAgentKind kind) {
               return word == CodingAgents::of(kind).displayName || word == CodingAgents::folderName(kind);
           });
}

bool ProjectNames::isWeakProjectName(const QString &name, const QString &home)
{
    const QStringView word = QStringView(name).trimmed();
    // One leading dot is ignored, so ".tmp" is as weak as "tmp".
    return word.isEmpty() || isWeakWord(word, home) || (word.startsWith(u'.') && isWeakWord(word.sliced(1), home));
}

std::optional<QString> ProjectNames::projectNameFromGrokSummary(const QString &sessionDir, const QString &home)
{
    const QJsonValue summary = Json::parse(Files::firstBytes(sessionDir + "/summary.json"_L1, 1 << 20));
    const QString cwd = summary["info"_L1]["cwd"_L1].toString();
    // A summary that yields no values leaves the folder empty, which counts as generic, and the
    // title empty as well, so the result is none.
    const bool isGeneric = ProjectFolders::isGenericHomeCwd(cwd, home);
    if (const QString leaf = Paths::lastComponent(cwd); !isGeneric && !isWeakProjectName(leaf, home))
        return leaf;

    // The session summary steps in only if the generated title is missing or no string; an empty
    // title is kept.
    QString title = summary["generated_title"_L1].toString(summary["session_summary"_L1].toString());
    if (auto name = projectNameFromTitle(title, home))
        return name;
    if (title.startsWith(u'/'))
        title.remove(0, 1);
    title = Text::clippedLine(title, 36);
    // The title itself serves as a name only if the folder says nothing. Otherwise the caller gets
    // no answer rather than a sentence in place of a project.
    return isGeneric && !title.isEmpty() ? std::optional(title) : std::nullopt;
}

std::optional<QString> ProjectNames::projectNameFromTitle(const QString &title, const QString &home)
{
    static const Expression phrases[] = {
        // "Tidy the Desktop folder shop"
        Expression(uR"((?i)(?:desktop|documents|projects|developer)\s+folder\s+([A-Za-z0-9._-]+))"),
        // "Mend the tests on shop"
        Expression(uR"((?i)(?:project|repo|on)\s+([A-Za-z0-9._-]{2,}))"),
        // "Start the shop project"
        Expression(uR"((?i)\b([A-Za-z0-9._-]+)\s+project\b)"),
    };
    // "Read ~/Projects/shop/README.md"
    static const Expression path(uR"(/(?:Desktop|Documents|Projects|Developer)/([A-Za-z0-9._-]+))");
    // Only the first match of each phrase is looked at. In "Work on Desktop, start the shop
    // project" the second phrase captures "Desktop", which is weak, and the third then gives
    // "shop".
    for (const Expression &phrase : phrases) {
        if (const QString name = phrase->match(title).captured(1); !isWeakProjectName(name, home))
            return name;
    }
    const QString name = path->match(title).captured(1);
    return name.isEmpty() ? std::nullopt : std::optional(name);
}

/// The "api" of ~/src/github.com/acme/api, where "github.com" only holds projects.
static QString projectWithin(QString folder, const QByteArray &text, const QString &home)
{
    const QString name = Paths::lastComponent(folder);
    // Goes down at most three levels, each time to the most often mentioned name that is a folder
    // here. From ~/src/github.com, the paths in the text lead to "acme" and then to "api", where a
    // marker file ends the loop.
    for (int level = 0; level < 3 && !ProjectFolders::nearestProjectRoot(folder, home); ++level) {
        const QStringList below = ProjectMentions::mostFrequentBelow(Paths::lastComponent(folder), text);
        const auto next = std::ranges::find_if(below, [&folder](const QString &candidate) {
            const auto found = StampedFile::at(folder + u'/' + candidate);
            // An empty candidate would make the path end in a slash and so find the folder itself.
            return !candidate.isEmpty() && found && found->stamp.isFolder;
        });
        if (next == below.end())
            return name;
        folder += u'/' + *next;
    }
    // `nearestProjectRoot` also looks upwards, so a root was reached only if it is this very
    // folder. Otherwise the name from the start stands.
    return ProjectFolders::nearestProjectRoot(folder, home) == folder ? Paths::lastComponent(folder) : name;
}

std::optional<QString> ProjectNames::projectNameFromTranscriptPaths(const QString &transcriptPath, const QString &home)
{
    const QByteArray text = Files::lastBytes(transcriptPath, 400'000);
    QStringList names = ProjectMentions::mostFrequentFirst(text);
    // Files lie in these parent folders too, and "~/Desktop/notes.txt" is no project called
    // "notes.txt".
    const auto isFile = [&](const QString &name) {
        return std::ranges::any_of(ProjectFolders::parents, [&](std::string_view parent) {
            return QFileInfo(u"%1/%2/%3"_s.arg(home, QLatin1StringView(parent), name)).isFile();
        });
    };
    names.removeIf([&](const QString &name) { return isWeakProjectName(name, home) || isFile(name); });
    // The names are in order of frequency, so the first that exists is the most mentioned one that
    // exists. If none does, the most mentioned name is used unchecked.
    for (const QString &name : std::as_const(names)) {
        if (const auto folder = ProjectFolders::projectNamed(name, home))
            return projectWithin(*folder, text, home);
    }
    return names.isEmpty() ? std::nullopt : std::optional(names.first());
}

/// "shop (x7k2)": a work tree may be called anything, and most are made by an agent.
static QString nameOfWorktree(const QString &folder, const QString &repository)
{
    const QString tree = Paths::lastComponent(folder), name = Paths::lastComponent(repository);
    // For the repository "shop", a tree "shop-x7k2" already tells where it belongs and keeps its
    // name, while "x7k2" becomes "shop (x7k2)".
    return tree.contains(name, Qt::CaseInsensitive) ? tree : u"%1 (%2)"_s.arg(name, tree);
}

ProjectNames::Project ProjectNames::projectOfFolder(const QString &cwd, const QString &home)
{
    const QString folder = Paths::standardized(cwd, home);
    if (!folder.startsWith(u'/') || ProjectFolders::isGenericHomeCwd(folder, home)) {
        const QString leaf = Paths::lastComponent(folder);
        return {leaf.isEmpty() ? u"Session"_s : leaf, {}};
    }
    if (const auto root = ProjectFolders::nearestProjectRoot(folder, home)) {
        const QString repository = GitBranchReader::repositoryOfWorktree(*root, home);
        if (repository.isEmpty())
            return {Paths::lastComponent(*root), *root};
        // All work trees of a repository get its folder, so `tellApart` doesn't take them for
        // separate projects.
        return {nameOfWorktree(*root, repository), repository};
    }
    // The "app" of ~/Desktop/app/tmp, but not the "Desktop" of ~/Desktop/tmp.
    const auto isWeak = [&home](const QString &path) { return isWeakProjectName(Paths::lastComponent(path), home); };
    QString named = folder;
    // Climbs while the name is weak, but never to a folder directly below home. From
    // ~/Desktop/app/tmp it takes one step to "app"; ~/Desktop/tmp stays, since the step would end
    // at "Desktop".
    while (isWeak(named) && Paths::isWithin(Paths::parent(Paths::parent(named)), home)
           && Paths::parent(Paths::parent(named)) != home)
        named = Paths::parent(named);
    if (isWeak(named))
        named = folder;
    return {Paths::lastComponent(named), named};
}

/// How many levels up the first folder stands whose name differs for each of these; none if there is none.
static std::optional<int> distinctLevel(const QSet<QString> &folders)
{
    constexpr int highest = 6;
    for (int level = 1; level <= highest; ++level) {
        QSet<QString> names;
        // Section -1 is the folder's own name, so level 1 is its parent. For
        // "/home/wren/acme/v1/api" and "/home/wren/northwind/v1/api", level 1 gives "v1" twice and
        // level 2 gives "acme" and "northwind". A path too short for the level gives an empty
        // name, which rules the level out.
        for (const QString &folder : folders)
            names << folder.section(u'/', -1 - level, -1 - level);
        if (names.size() == folders.size() && !names.contains(QString()))
            return level;
    }
    return {};
}

QString ProjectNames::nameAmong(const QSet<QString> &namesakes, const QString &folder, const QString &name)
{
    if (namesakes.size() < 2)
        return name;
    const auto level = distinctLevel(namesakes);
    // Without a level that tells all of them apart, the full path of the parent goes into the
    // brackets.
    return u"%1 (%2)"_s.arg(name, level ? folder.section(u'/', -1 - *level, -1 - *level) : Paths::parent(folder));
}

void ProjectNames::tellApart(std::initializer_list<QList<AgentSession> *> lists)
{
    // Sets of folders, so that many cards of one project count once. Lower case makes "Shop" and
    // "shop" namesakes.
    QHash<QString, QSet<QString>> foldersByName;
    for (const QList<AgentSession> *cards : lists) {
        for (const AgentSession &card : *cards) {
            if (!card.projectFolder.isEmpty())
                foldersByName[card.projectName.toLower()] << card.projectFolder;
        }
    }
    foldersByName.removeIf([](const auto &entry) { return entry.value().size() < 2; });
    if (foldersByName.isEmpty())
        return;
    for (QList<AgentSession> *cards : lists) {
        for (AgentSession &card : *cards) {
            if (!card.projectFolder.isEmpty())
                card.projectName =
                    nameAmong(foldersByName.value(card.projectName.toLower()), card.projectFolder, card.projectName);
        }
    }
}
