/*
 * Turns the threads in T3 Code's database into session cards and merges them with the cards found
 * by other means. Whether the application runs decides if a thread can be shown as running, and
 * which process its card names. Cards for bare processes under the application are dropped once
 * threads stand for them. A database that can't be opened or queried adds no cards and removes
 * none.
 */
#include "Sessions/Hosts/T3CodeDiscovery.h"

#include "Platform/Facilities/Applications.h"
#include "Platform/Json.h"
#include "Platform/ProcessFamily.h"
#include "Quota/QuotaDates.h"
#include "Sessions/Discovery/ScanContext.h"
#include "Sessions/Hosts/T3Database.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;

// A thread that has rested exactly this long is already left out.
constexpr std::chrono::milliseconds longestRest = std::chrono::days(7);
// Bounds the climb through parent processes in isSpawnedProcess.
constexpr int mostAncestors = 32;

static const QString source = u"t3"_s;

// The column numbers must match the order in which the threads query selects its columns.
static AgentSession cardOf(const Database::Row &row, std::optional<int> appPID)
{
    const QString status = row.text(6);
    AgentSession card;
    card.id = "t3:"_L1 + row.text(0);
    card.source = source;
    card.projectName = row.text(1);
    card.cwd = row.text(2);
    if (const QString branch = row.text(3); !branch.isEmpty())
        card.gitBranch = branch;
    card.model = Json::as<QString>(Json::parse(row.text(4).toUtf8()).toObject().value("model"_L1));
    card.lastActivity = QuotaDates::parse(row.text(5)).value_or(AgentSession::distantPast());
    // A stored "running" counts only while the application runs, because the database can keep
    // that word after it has quit.
    if (appPID && status == "running"_L1)
        card.status = SessionAgentStatus::Running;
    // All threads share the application's process, so this id doesn't tell them apart.
    card.cliPid = appPID;
    // Waiting is shown even when the application is closed; the other two texts depend on whether
    // it runs.
    if (status == "waiting"_L1)
        card.subtitle = T3CodeDiscovery::waitingSubtitle.toString();
    else
        card.subtitle = appPID ? u"Open window · T3 Code"_s : u"Saved · T3 Code"_s;
    card.hostAppBundleID = T3Database::bundleID.toString();
    return card;
}

bool T3CodeDiscovery::isThread(const AgentSession &card)
{
    return card.source == source;
}

static QList<SessionChatMessage> recentMessages(const T3Database::Query &query, const QString &threadID)
{
    if (!query)
        return {};
    const auto rows = query->rows({threadID}, [](const Database::Row &row) {
        return SessionChatMessage{.isUser = row.text(0) == "user"_L1, .text = row.text(1).trimmed()};
    });
    QList<SessionChatMessage> messages = rows ? *rows : QList<SessionChatMessage>();
    // Texts were trimmed above, so messages of nothing but white space go too. The rest is then
    // turned round from the order of the query.
    messages.removeIf([](const SessionChatMessage &message) { return message.text.isEmpty(); });
    std::ranges::reverse(messages);
    return messages;
}

static bool isSpawnedProcess(const AgentSession &card, int appPID, const Processes &processes)
{
    // Only a card that is nothing but a process may go. A transcript, messages or a parent means
    // that it holds something the thread's card wouldn't replace.
    if (!card.cliPid || card.transcriptPath || !card.recentMessages.isEmpty() || card.parentSessionId
        || card.source.contains("subagent"_L1) || card.id.contains(":sub:"_L1))
        return false;
    return ProcessFamily::withAncestors(*card.cliPid, mostAncestors, processes).contains(appPID);
}

QList<AgentSession> T3CodeDiscovery::sessions(const QString &databasePath, std::optional<int> appPID,
                                              const QDateTime &now)
{
    const auto database = T3Database::open(databasePath);
    if (!database)
        return {};
    const T3Database::Query threads = database->threads();
    if (!threads)
        return {};
    const auto rows = threads->rows({}, [appPID](const Database::Row &row) { return cardOf(row, appPID); });
    QList<AgentSession> cards = rows ? *rows : QList<AgentSession>();
    cards.removeIf([&](const AgentSession &card) { return card.lastActivity.msecsTo(now) >= longestRest.count(); });
    const T3Database::Query messages = database->messages();
    // One query serves every thread, with the id bound anew each time. The 3 is the length of
    // "t3:", which cardOf put before the id, so the two must change together.
    for (AgentSession &card : cards)
        card.recentMessages = recentMessages(messages, card.id.mid(3));
    return cards;
}

QList<AgentSession> T3CodeDiscovery::discoverAndMerge(QList<AgentSession> cards, const ScanContext &context)
{
    const QString path = T3Database::path(context.home);
    if (!QFileInfo::exists(path)) // listing the applications goes through all processes
        return cards;
    const auto app = context.applications.firstRunning(T3Database::bundleID.toString());
    const QList<AgentSession> threads = sessions(path, app ? std::optional(app->pid) : std::nullopt, context.now);
    // Without threads nothing would stand in for the processes, so their cards stay. The new cards
    // carry the application's process id themselves and are added only after this removal.
    if (app && !threads.isEmpty())
        cards.removeIf([&](const AgentSession &card) { return isSpawnedProcess(card, app->pid, context.processes); });
    return cards + threads;
}
