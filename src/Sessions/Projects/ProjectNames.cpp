#include "Sessions/Projects/ProjectNames.h"

#include "Platform/Expression.h"
#include "Platform/Json.h"
#include "Platform/Storage/Files.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Sessions/Projects/ProjectFolders.h"
#include "Sessions/Projects/ProjectMentions.h"

using namespace Qt::StringLiterals;

static bool isWeakWord(QStringView word, const QString &home)
{
    static constexpr QStringView words[] = {
        u"Users",     u"home",   u"Desktop", u"Documents", u"Downloads", u"tmp",      u"private", u"var",
        u"Grok",      u"Claude", u"Cursor",  u".vaviru",   u".codex",    u".claude",  u".grok",   u".opengrok",
        u".opencode", u".pi",    u"vaviru",  u"codex",     u"opencode",  u"opengrok",
    };
    return std::ranges::find(words, word) != std::end(words) || word == Paths::lastComponent(home);
}

bool ProjectNames::isWeakProjectName(const QString &name, const QString &home)
{
    const QStringView word = QStringView(name).trimmed();
    return word.isEmpty() || isWeakWord(word, home) || (word.startsWith(u'.') && isWeakWord(word.sliced(1), home));
}

std::optional<QString> ProjectNames::projectNameFromGrokSummary(const QString &sessionDir, const QString &home)
{
    const QJsonValue summary = Json::parse(Files::firstBytes(sessionDir + "/summary.json"_L1, 1 << 20));
    const QString cwd = summary["info"_L1]["cwd"_L1].toString();
    const bool isGeneric = ProjectFolders::isGenericHomeCwd(cwd, home);
    if (const QString leaf = Paths::lastComponent(cwd); !isGeneric && !isWeakProjectName(leaf, home))
        return leaf;

    QString title = summary["generated_title"_L1].toString(summary["session_summary"_L1].toString());
    if (auto name = projectNameFromTitle(title, home))
        return name;
    if (title.startsWith(u'/'))
        title.remove(0, 1);
    title = Text::clippedLine(title, 36);
    return isGeneric && !title.isEmpty() ? std::optional(title) : std::nullopt;
}

std::optional<QString> ProjectNames::projectNameFromTitle(const QString &title, const QString &home)
{
    static const Expression phrases[] = {
        Expression(uR"((?i)(?:desktop|documents|projects|developer)\s+folder\s+([A-Za-z0-9._-]+))"),
        Expression(uR"((?i)(?:project|repo|on)\s+([A-Za-z0-9._-]{2,}))"),
        Expression(uR"((?i)\b([A-Za-z0-9._-]+)\s+project\b)"),
    };
    static const Expression path(uR"(/(?:Desktop|Documents|Projects|Developer)/([A-Za-z0-9._-]+))");
    for (const Expression &phrase : phrases) {
        if (const QString name = phrase->match(title).captured(1); !isWeakProjectName(name, home))
            return name;
    }
    const QString name = path->match(title).captured(1);
    return name.isEmpty() ? std::nullopt : std::optional(name);
}

std::optional<QString> ProjectNames::projectNameFromTranscriptPaths(const QString &transcriptPath, const QString &home)
{
    QStringList names = ProjectMentions::mostFrequentFirst(Files::lastBytes(transcriptPath, 400'000));
    names.removeIf([&](const QString &name) { return isWeakProjectName(name, home); });
    for (const QString &name : std::as_const(names)) {
        if (ProjectFolders::projectNamed(name, home))
            return name;
    }
    return names.isEmpty() ? std::nullopt : std::optional(names.first());
}

QString ProjectNames::projectNameFromFolder(const QString &cwd, const QString &home)
{
    const QString folder = Paths::standardized(cwd, home);
    const QString leaf = Paths::lastComponent(folder);
    if (!ProjectFolders::isGenericHomeCwd(folder, home)) {
        const QString root = ProjectFolders::nearestProjectRoot(folder, home).value_or(QString());
        // The "app" of ~/Desktop/app/tmp.
        const QString second = Paths::isWithin(folder, home) ? folder.sliced(home.size()).section(u'/', 2, 2) : u""_s;
        for (const QString &name : {Paths::lastComponent(root), leaf, second}) {
            if (!isWeakProjectName(name, home))
                return name;
        }
    }
    return leaf.isEmpty() ? u"Session"_s : leaf;
}
