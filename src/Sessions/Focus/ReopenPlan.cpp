/*
 * Works out how an ended session is opened again. The constructor derives folder, project and way
 * of resuming from the card; existingFolder() then looks at the disk, and its result is meant for
 * route(), which itself touches nothing. mayHaveBecome() later recognizes the new session among
 * the cards.
 */
#include "Sessions/Focus/ReopenPlan.h"

#include "Platform/Storage/FileStamp.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Sessions/Projects/ProjectFolders.h"
#include "Sessions/SessionResumePolicy.h"
#include "Sessions/Stores/SessionIslandPrefs.h"

using namespace Qt::StringLiterals;

static QString noteOn(const SessionResumeMode &resume)
{
    if (resume.kind == SessionResumeMode::SessionId)
        return "resume "_L1 + Text::first(resume.sessionId, 8);
    return resume.kind == SessionResumeMode::None ? u"fresh"_s : u"continue"_s;
}

// Members are initialized in the order of their declaration: the project reads `cwd`, and the note
// reads `resume`, so each must stay declared after what it reads.
ReopenPlan::ReopenPlan(const AgentSession &card)
    : session(card),
      kind(LiveAgentKinds::fromSource(card.source)),
      cwd(card.cwd.trimmed()),
      project(card.projectName.isEmpty() ? Paths::lastComponent(cwd) : card.projectName),
      resume(SessionResumePolicy::modeForReopen(card)),
      resumeNote(noteOn(resume))
{
}

QString ReopenPlan::name() const
{
    return session.sourceLabel() + u" · "_s + SessionIslandPrefs::shared().displayTitle(session);
}

QString ReopenPlan::existingFolder(const QString &home) const
{
    if (const auto folder = ProjectFolders::resolveExistingProjectPath(cwd, {}, home))
        return *folder;
    if (FileStamp::of(cwd))
        return cwd;
    // Only for Cursor is the project's name tried as well, after the recorded folder has led
    // nowhere.
    if (kind != LiveAgentKind::Cursor || project.isEmpty())
        return {};
    return ProjectFolders::resolveExistingProjectPath(cwd, project, home).value_or(QString());
}

ReopenPlan::Route ReopenPlan::route(const QString &existingFolder) const
{
    // The order is the preference: Cursor whatever the folder, then an existing folder, a resume
    // token, and a transcript last.
    if (kind == LiveAgentKind::Cursor)
        return Route::Cursor;
    if (!existingFolder.isEmpty())
        return Route::TerminalAtExistingPath;
    if (isResumed())
        return Route::TerminalByResumeToken;
    if (!session.transcriptPathText().isEmpty())
        return Route::Transcript;
    return kind == LiveAgentKind::Other ? Route::None : Route::Generic;
}

bool ReopenPlan::mayHaveBecome(const AgentSession &card, const QString &folder, const QString &home) const
{
    if (card.isSubagent() || !card.cliPid || LiveAgentKinds::fromSource(card.source) != kind)
        return false;
    // The token is tested before it is compared, or two sessions without one would count as the
    // same.
    const auto token = SessionResumePolicy::resumeToken(session);
    return Paths::standardized(card.cwd, home) == Paths::standardized(folder, home)
        || (token && token == SessionResumePolicy::resumeToken(card));
}
