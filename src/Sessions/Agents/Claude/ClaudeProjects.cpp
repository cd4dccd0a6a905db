/*
 * Finds the transcript folder that belongs to a working folder, and reads from the end of a
 * transcript what a card shows of it. Folder names are an encoding of the working folder that
 * can't be reversed with certainty, so the code encodes candidate paths and compares, and decodes
 * only as a guess. For a card, growing tails go through ClaudeTranscriptQuestions::parse, and the
 * last tail read then also yields working folder and title.
 */
#include "Sessions/Agents/Claude/ClaudeProjects.h"

#include "Platform/Storage/FileStamp.h"
#include "Platform/Storage/Files.h"
#include "Platform/Storage/JsonLines.h"
#include "Platform/Storage/Paths.h"
#include "Sessions/Agents/Claude/ClaudeTranscriptQuestions.h"
#include "Sessions/Discovery/Transcripts.h"

using namespace Qt::StringLiterals;

// Lines of bookkeeping may fill the shorter tails.
static constexpr qint64 tailSizes[] = {64 << 10, 256 << 10, 1 << 20};
static constexpr qsizetype longestName = 200; // a longer name is cut there and gets a hash

// Of a long path only the first 200 encoded characters are compared, since the rest of the
// folder's name is a hash that isn't computed here.
static bool isNamedAfter(const QString &name, const QString &cwd)
{
    const QString strict = Transcripts::strictlyEncoded(cwd);
    if (strict.size() > longestName && name.startsWith(QStringView(strict).first(longestName)))
        return true;
    return name == strict || name == Transcripts::claudeProjectDirEncoded(cwd);
}

static std::optional<QString> workingFolderIn(QByteArrayView tail, const QString &folderName)
{
    // Climbs from each recorded folder, newest line first, until a parent fits the name. For a
    // transcript folder named after /home/u/app, a line with /home/u/app/src matches one step up.
    QString newest;
    for (const QByteArrayView line : JsonLines::newestFirst(tail)) {
        if (!line.contains(R"("cwd")"))
            continue;
        const QString recorded = JsonLines::object(line)["cwd"_L1].toString();
        if (newest.isEmpty())
            newest = recorded;
        // The agent may have gone down into a folder of its project.
        for (QString cwd = recorded; cwd.size() > 1; cwd = Paths::parent(cwd)) {
            if (!isNamedAfter(folderName, cwd))
                continue;
            // If the matching folder is gone but the newest recorded one exists, the project was
            // moved during the session, and the newest path is the one to show.
            const bool wasRenamed = !FileStamp::of(cwd) && FileStamp::of(newest);
            return wasRenamed ? newest : cwd;
        }
    }
    return std::nullopt;
}

/// The title that the user gave, else the model's. Both are repeated near the end of each turn.
static std::optional<QString> titleIn(QByteArrayView tail)
{
    // The search goes on after a model's title, because a title by the user wins even if it is
    // older.
    std::optional<QString> madeUp;
    for (const QByteArrayView line : JsonLines::newestFirst(tail)) {
        const bool isChosen = line.contains(R"("custom-title")");
        if (!isChosen && (madeUp || !line.contains(R"("ai-title")")))
            continue;
        const QJsonObject entry = JsonLines::object(line);
        const QString title = entry[isChosen ? "customTitle"_L1 : "aiTitle"_L1].toString().simplified();
        if (isChosen && entry["type"_L1] == "custom-title"_L1)
            return title.isEmpty() ? madeUp : std::optional(title);
        if (entry["type"_L1] == "ai-title"_L1 && !title.isEmpty())
            madeUp = title;
    }
    return madeUp;
}

QString ClaudeProjects::folderOf(const QString &root, const QString &cwd)
{
    // The result need not exist: if the first encoding has no folder, the strict one is returned
    // unchecked.
    const QString folder = root + u'/' + Transcripts::claudeProjectDirEncoded(cwd);
    return FileStamp::of(folder) ? folder : root + u'/' + Transcripts::strictlyEncoded(cwd);
}

std::optional<StampedFile> ClaudeProjects::findTranscript(const QString &root, const QString &cwd,
                                                          const QString &sessionId)
{
    const QString name = u'/' + sessionId + ".jsonl"_L1;
    if (auto transcript = StampedFile::at(folderOf(root, cwd) + name))
        return transcript;
    // The session may be filed under another working folder than the given one, so its id is
    // looked up in each project folder.
    for (const StampedFile &folder : StampedFile::list(root)) {
        if (auto transcript = StampedFile::at(folder.path + name))
            return transcript;
    }
    return std::nullopt;
}

std::optional<QString> ClaudeProjects::decodeClaudeProjectPath(const QString &name, const QString &home)
{
    if (!name.startsWith(u'-') && !name.startsWith("Users"_L1) && !name.startsWith("home"_L1))
        return std::nullopt;
    // With the home /home/u, "-home-u-my-app" becomes /home/u/my/app. That is returned even if no
    // such folder exists, as it lies under the home; elsewhere the path must exist.
    QString path = QString(name).replace(u'-', u'/');
    if (path.startsWith("//"_L1))
        path.remove(0, 1);
    else if (!path.startsWith(u'/'))
        path.prepend(u'/');
    return FileStamp::of(path) || path.startsWith(home) ? std::optional(path) : std::nullopt;
}

TranscriptTail ClaudeProjects::parseClaudeTranscriptUncached(const QString &path)
{
    QByteArray tail;
    ClaudeTranscriptQuestions::Parsed parsed;
    // Reads 64 KiB, then 256 KiB, then 1 MiB, until model and three messages are found or the tail
    // is shorter than asked for, which means that it is the whole file. A missing title or working
    // folder does not lead to a longer read.
    for (const qint64 size : tailSizes) {
        tail = Files::lastBytes(path, size);
        parsed = ClaudeTranscriptQuestions::parse(tail);
        if (tail.size() < size || (parsed.model && parsed.messages.size() == ClaudeTranscriptQuestions::keptMessages))
            break;
    }
    return {.messages = parsed.messages,
            .model = parsed.model,
            .summaryCwd = workingFolderIn(tail, Paths::lastComponent(Paths::parent(path))),
            .title = titleIn(tail)};
}

std::optional<QString> ClaudeProjects::requestIn(const QString &transcript, const QDateTime &since)
{
    const QString calls = ClaudeTranscriptQuestions::parse(Files::lastBytes(transcript, tailSizes[2])).openCalls;
    const auto helpers = StampedFile::list(transcript.section(u'.', 0, -2) + "/subagents"_L1, ".jsonl"_L1);
    // A helper file last written up to a minute before `since` still counts, so the request is
    // withheld rather than put down to the wrong agent.
    const auto mayAsk = [&](const StampedFile &helper) { return helper.stamp.mtime() >= since.addSecs(-60); };
    return calls.isEmpty() || std::ranges::any_of(helpers, mayAsk) ? std::nullopt : std::optional(calls);
}
