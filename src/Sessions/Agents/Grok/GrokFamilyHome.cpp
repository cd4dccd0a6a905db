/*
 * Finds the homes of Grok and OpenGrok, the processes that belong to each, and the session folders
 * inside. A group folder is named after its working folder, in one of two escaped forms or, if
 * that would be too long, by a short name with the real path in a file. Lookups go both ways:
 * groupOf leads from a working folder to its group, and decodeGrokSessionCwd leads back. Both must
 * agree on these forms, or sessions are not found.
 */
#include "Sessions/Agents/Grok/GrokFamilyHome.h"

#include "Platform/Expression.h"
#include "Platform/Storage/Files.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Sessions/Discovery/ScanContext.h"

using namespace Qt::StringLiterals;

static constexpr qsizetype longestGroupName = 255; // beyond it a group has a short name, and its folder in ".cwd"

static QString familyHome(LiveAgentKind kind, const QProcessEnvironment &environment, const QString &home)
{
    const QString folder = CodingAgents::folder(kind, home, environment);
    // A Grok whose settings lead to OpenGrok's folder gets the default home instead, or that
    // folder could be listed under both kinds.
    const bool isOfOpenGrok = folder.contains("/.opengrok"_L1) || Paths::lastComponent(folder) == "opengrok"_L1;
    return kind == LiveAgentKind::Grok && isOfOpenGrok ? home + "/.grok"_L1 : folder;
}

/// Older versions escape only "/", so a "%" may be the folder's own.
static QString percentDecoded(QString name)
{
    static const Expression strayPercent(u"%(?![0-9A-Fa-f]{2})");
    name.replace("%2F"_L1, "/"_L1, Qt::CaseInsensitive);
    // "%2Fhome%2Fa%20b" becomes "/home/a b". "%2Fhome%2F50% off" has a stray "%", so only its
    // slashes are decoded. A name whose decoded bytes aren't UTF-8 also keeps its other escapes.
    if (!name.contains(u'%') || name.contains(strayPercent))
        return name;
    return Text::fromUtf8(QByteArray::fromPercentEncoding(name.toUtf8())).value_or(name);
}

static QList<StampedFile> foldersIn(const QString &folder)
{
    QList<StampedFile> entries = StampedFile::list(folder);
    entries.removeIf([](const StampedFile &entry) { return !entry.stamp.isFolder; });
    return entries;
}

QList<GrokFamilyHome> GrokFamilyHome::grokFamilyHomes(const ScanContext &scan)
{
    QList<GrokFamilyHome> homes;
    for (const LiveAgentKind kind : {LiveAgentKind::Grok, LiveAgentKind::OpenGrok}) {
        for (const QString &home :
             scan.places([&](const QProcessEnvironment &each) { return familyHome(kind, each, scan.home); }))
            homes.append({kind, home});
    }
    return homes;
}

QList<int> GrokFamilyHome::findGrokFamilyPids(const ScanContext &scan) const
{
    QList<int> pids = scan.findPids(LiveAgentKinds::pathSubstrings(kind), LiveAgentKinds::argSubstrings(kind));
    // A process counts only for the home that its own environment leads to, so two homes of one
    // kind don't share processes.
    pids.removeIf([&](int pid) {
        return LiveAgentKinds::shouldSkipProcess(kind, scan.executablePath(pid), {})
            || familyHome(kind, scan.environmentOf(pid), scan.home) != home;
    });
    return pids;
}

QList<StampedFile> GrokFamilyHome::groups() const
{
    return foldersIn(home + "/sessions"_L1);
}

QString GrokFamilyHome::groupOf(const QString &cwd) const
{
    const QString root = home + "/sessions/"_L1;
    // "/home/a b" gives "%2Fhome%2Fa%20b". The length is that of the escaped name, in which each
    // slash takes three characters.
    const QString name = QString::fromLatin1(cwd.toUtf8().toPercentEncoding());
    if (name.size() > longestGroupName) {
        for (const StampedFile &group : groups()) {
            if (decodeGrokSessionCwd(group) == cwd)
                return group.path;
        }
    }
    // If no folder has the fully escaped name, the older form is returned unchecked, so the result
    // may not exist.
    return root + (FileStamp::of(root + name) ? name : QString(cwd).replace(u'/', "%2F"_L1));
}

QList<StampedFile> GrokFamilyHome::sessionsOf(const QString &cwd) const
{
    return foldersIn(groupOf(cwd));
}

QString GrokFamilyHome::grokSessionDirectory(const QString &cwd, const QString &sessionId) const
{
    // For an empty `cwd`, groupOf gives the folder of all groups, where a match would not be a
    // session.
    if (QString folder = groupOf(cwd) + u'/' + sessionId; !cwd.isEmpty() && FileStamp::of(folder))
        return folder;
    // A wrong or changed working folder ends up here: the id is looked for in each group.
    for (const StampedFile &group : groups()) {
        if (QString folder = group.path + u'/' + sessionId; FileStamp::of(folder))
            return folder;
    }
    return {};
}

QString GrokFamilyHome::decodeGrokSessionCwd(const StampedFile &group)
{
    const QString decoded = percentDecoded(group.name());
    // A name that doesn't decode to an absolute path is a short one, and the path is read from the
    // file in the group.
    return decoded.startsWith(u'/') ? decoded
                                    : QString::fromUtf8(Files::firstBytes(group.path + "/.cwd"_L1, 4096)).trimmed();
}

bool GrokFamilyHome::isCrewhallSessionGroup(const StampedFile &group)
{
    // The decoded folder is searched too, because a short name doesn't show the path.
    return Text::containsAny((group.name() + u' ' + decodeGrokSessionCwd(group)).toLower(),
                             {u"crewhall-cli", u".crewhall"});
}
