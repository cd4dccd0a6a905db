/*
 * Finds the project that a user names, and lists the repositories in the desktop folder.
 */
#include "Hands/HandsSkill.h"

#include "Platform/Storage/UserFolders.h"

#include <QDir>

using namespace Qt::StringLiterals;

/// "Payments API", "payments-api" and "PaymentsApi" are one project.
static QString plainName(const QString &name)
{
    // The framing words fall away and the rest is joined: "the payments api repo" becomes
    // "paymentsapi".
    static const Phrase framed = u"(the|my|our)* {name} (repo|repository|project|folder|app|code|codebase)*";
    return Utterance::wordsOf(framed.whole(name).words("name"_L1)).join(QString()).toLower();
}

std::optional<SkillContext::Project> SkillContext::projectNamed(const QString &spoken) const
{
    const QString wanted = plainName(spoken);
    // Projects of the sessions come first, so they win over one of the same name on the desktop.
    for (const Project &project : projects + onDesktop) {
        // Empty sections are skipped, so "/work/lantern/" still yields "lantern".
        const QString folderName = project.folder.section(u'/', -1, -1, QString::SectionSkipEmpty);
        if (!wanted.isEmpty() && (plainName(project.name) == wanted || plainName(folderName) == wanted))
            return project;
    }
    return std::nullopt;
}

QList<SkillContext::Project> SkillContext::projectsOnDesktop()
{
    const QDir desktop(UserFolders::shared().desktop);
    QList<Project> projects;
    for (const QString &name : desktop.entryList(QDir::Dirs | QDir::Hidden | QDir::NoDotAndDotDot)) {
        // A file named .git counts too, as linked worktrees and submodules have one.
        if (desktop.exists(name + "/.git"_L1))
            projects << Project{name, desktop.filePath(name)};
    }
    return projects;
}
