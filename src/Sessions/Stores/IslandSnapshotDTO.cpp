/*
 * Carries cards from one launch to the next as JSON. On saving, `of` reduces a card to a record
 * and `toJson` writes it; on loading, `fromJson` reads the record and `toCard` builds a card
 * again. The way back is not exact: of the conversation only the last text from each side is kept,
 * and what the record has no field for starts from its default. `IslandSnapshotDTO` wraps the
 * records together with the time of saving.
 */
#include "Sessions/Stores/IslandSnapshotDTO.h"

#include "Platform/Json.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;

// Applied when a card is restored; the record itself holds the full text.
static constexpr qsizetype longestSeedMessage = 400;

PersistedSessionDTO PersistedSessionDTO::of(const AgentSession &card)
{
    PersistedSessionDTO record{.id = card.id,
                               .source = card.source,
                               .cwd = card.cwd,
                               .projectName = card.projectName,
                               .gitBranch = card.gitBranch,
                               .gitIsWorktree = card.gitIsWorktree,
                               .model = card.model,
                               .status = card.statusText(),
                               .lastActivity = card.lastActivity,
                               .transcriptPath = card.transcriptPath,
                               .subtitle = card.subtitle};
    // An empty folder stays unset in the record, and `toCard` makes it an empty string again.
    if (!card.projectFolder.isEmpty())
        record.projectFolder = card.projectFolder;
    // Each message overwrites the one before from the same side. User "a", agent "b", user "c"
    // leaves "c" and "b".
    for (const SessionChatMessage &message : card.recentMessages)
        (message.isUser ? record.recentUser : record.recentAssistant) = message.text;
    return record;
}

AgentSession PersistedSessionDTO::toCard() const
{
    QList<SessionChatMessage> messages;
    // The user's text always comes first, since the record does not tell which was later. Flags
    // such as `isFailure` are not kept, and each line gets a new id.
    for (const auto &[isUser, text] : {std::pair(true, recentUser), std::pair(false, recentAssistant)}) {
        if (text && !text->isEmpty())
            messages << SessionChatMessage{.isUser = isUser, .text = Text::first(*text, longestSeedMessage)};
    }
    // Without a name, "/home/me/lantern" gives "lantern"; if there is no folder either, the card
    // is called "Session".
    const QString name = projectName.isEmpty() ? Paths::lastComponent(cwd) : projectName;
    // A status word that is not known becomes `Idle`. The process id is not in the record, so it
    // is not restored.
    return {.id = id,
            .source = source,
            .cwd = cwd,
            .projectName = name.isEmpty() ? u"Session"_s : name,
            .gitBranch = gitBranch,
            .gitIsWorktree = gitIsWorktree,
            .model = model,
            .status = SessionAgentStatuses::fromRawValue(status).value_or(SessionAgentStatus::Idle),
            .recentMessages = messages,
            .lastActivity = lastActivity,
            .transcriptPath = transcriptPath,
            .subtitle = subtitle,
            .projectFolder = projectFolder.value_or(QString())};
}

std::optional<PersistedSessionDTO> PersistedSessionDTO::fromJson(const QJsonObject &object)
{
    PersistedSessionDTO card;
    // Keys and fields go in pairs, and the keys must be the same as in `toJson`. The record is
    // filled in place, so a failed read may leave it half filled; it is then thrown away.
    const bool isWhole =
        Json::read(object, "id"_L1, card.id, "source"_L1, card.source, "cwd"_L1, card.cwd, "projectName"_L1,
                   card.projectName, "gitBranch"_L1, card.gitBranch, "gitIsWorktree"_L1, card.gitIsWorktree, "model"_L1,
                   card.model, "status"_L1, card.status, "lastActivity"_L1, card.lastActivity, "transcriptPath"_L1,
                   card.transcriptPath, "recentUser"_L1, card.recentUser, "recentAssistant"_L1, card.recentAssistant,
                   "subtitle"_L1, card.subtitle, "projectFolder"_L1, card.projectFolder);
    return isWhole ? std::optional(card) : std::nullopt;
}

QJsonObject PersistedSessionDTO::toJson() const
{
    // The keys are the file's format: after a renaming, files saved earlier no longer have the key
    // that is read.
    return {{"id"_L1, id},
            {"source"_L1, source},
            {"cwd"_L1, cwd},
            {"projectName"_L1, projectName},
            {"gitBranch"_L1, Json::from(gitBranch)},
            {"gitIsWorktree"_L1, gitIsWorktree},
            {"model"_L1, Json::from(model)},
            {"status"_L1, status},
            {"lastActivity"_L1, Json::from(lastActivity)},
            {"transcriptPath"_L1, Json::from(transcriptPath)},
            {"recentUser"_L1, Json::from(recentUser)},
            {"recentAssistant"_L1, Json::from(recentAssistant)},
            {"subtitle"_L1, Json::from(subtitle)},
            {"projectFolder"_L1, Json::from(projectFolder)}};
}

std::optional<IslandSnapshotDTO> IslandSnapshotDTO::fromJson(const QJsonObject &object)
{
    IslandSnapshotDTO snapshot;
    // If this fails, sessions that were already read are dropped as well.
    const bool isWhole = Json::read(object, "savedAt"_L1, snapshot.savedAt, "sessions"_L1, snapshot.sessions);
    return isWhole ? std::optional(snapshot) : std::nullopt;
}

QJsonObject IslandSnapshotDTO::toJson() const
{
    return {{"savedAt"_L1, Json::from(savedAt)}, {"sessions"_L1, Json::from(sessions)}};
}
