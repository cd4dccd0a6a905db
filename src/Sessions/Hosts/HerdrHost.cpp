/*
 * Turns the panes of a running Herdr into session cards. scan() asks its command line tool for
 * agents, records() reads the JSON reply, and sessionCards() makes one card for each pane, with
 * Herdr's own card as parent. suppressDuplicateCLICards() works on a list that already holds these
 * cards, and removes the others that show the same agent in the same folder.
 */
#include "Sessions/Hosts/HerdrHost.h"

#include "Platform/Json.h"
#include "Platform/Storage/Paths.h"
#include "Platform/Text.h"
#include "Sessions/Hosts/HerdrTool.h"
#include "Sessions/Hosts/SessionHostAppPolicy.h"
#include "Sessions/LiveAgentKind.h"
#include "Sessions/Projects/GitBranchReader.h"

#include <QFileInfo>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using HerdrHost::Record;
using SessionHostAppPolicy::isHerdrSurface;

namespace {

// Holds for each call. A scan makes two at most, so it waits up to about 1.4 seconds for the tool.
constexpr auto listTimeout = 700ms;
// Titles that do not tell one project from another, in lower case because projectName() compares
// them so. The empty one makes a missing title count as weak.
constexpr QStringView weakTitles[] = {u"",    u"herdr", u"agent",  u"shell",  u"bash",
                                      u"zsh", u"fish",  u"gemini", u"copilot"};

std::optional<QString> stringValue(const QJsonValue &value)
{
    // Numbers are taken as text too, so a pane id of 3 becomes "3".
    return value.isDouble() ? value.toVariant().toString() : Json::as<QString>(value);
}

/// The first of the keys that has more than blanks.
std::optional<QString> cleaned(const QJsonObject &entry, std::initializer_list<QLatin1StringView> keys)
{
    for (const QLatin1StringView key : keys) {
        if (const QString text = stringValue(entry[key]).value_or(QString()).trimmed(); !text.isEmpty())
            return text;
    }
    return std::nullopt;
}

QList<Record> recordsOf(const QList<QJsonObject> &entries)
{
    QList<Record> records;
    for (const QJsonObject &entry : entries) {
        // The pane id is what the card's id is made from, so an entry without one is dropped.
        const QString paneId = stringValue(entry["pane_id"_L1]).value_or(QString());
        if (paneId.isEmpty())
            continue;
        records << Record{
            .paneId = paneId,
            .agent = cleaned(entry, {"agent"_L1}),
            .displayAgent = cleaned(entry, {"display_agent"_L1}),
            .title = cleaned(entry, {"title"_L1, "terminal_title_stripped"_L1, "terminal_title"_L1, "label"_L1}),
            .statusRaw = stringValue(entry["agent_status"_L1]).value_or(u"unknown"_s).toLower(),
            .cwd = cleaned(entry, {"cwd"_L1}),
            .foregroundCwd = cleaned(entry, {"foreground_cwd"_L1})};
    }
    return records;
}

QString projectName(const Record &record)
{
    // The title is tried first, then the last part of the working folder: with the title "zsh" and
    // the folder "/code/shop" the name is "shop". If both are weak or just name an agent, the
    // display agent serves, and at last the pane id.
    for (const QString &name : {record.title.value_or(QString()), Paths::lastComponent(record.workingCwd())}) {
        const QString title = name.trimmed().toLower();
        if (!Text::isAmong(title, weakTitles) && !LiveAgentKinds::agentNames().contains(title))
            return name;
    }
    return record.displayAgent.value_or(record.paneId);
}

QString cardSubtitle(const Record &record)
{
    // One arg() call fills all three places, so a "%2" within a name is not taken for a place to
    // fill.
    return u"%1 · %2 · %3"_s.arg(record.displayAgent.value_or(record.agent.value_or(u"agent"_s)),
                                 record.statusRaw.isEmpty() ? u"unknown"_s : record.statusRaw, record.paneId);
}

QString cardSource(const std::optional<QString> &agent)
{
    // An agent that is missing or of no known kind gives "herdr-pane".
    const LiveAgentKind kind = agent ? LiveAgentKinds::fromSource(*agent) : LiveAgentKind::Other;
    return kind == LiveAgentKind::Other ? u"herdr-pane"_s : LiveAgentKinds::sessionSource(kind);
}

} // namespace

QList<AgentSession> HerdrHost::scan(const QProcessEnvironment &environment, const QString &home, const QDateTime &now)
{
    // Without a socket the tool is neither looked for nor started.
    if (!QFileInfo::exists(HerdrTool::socketPath(environment, home)))
        return {};
    const auto binary = HerdrTool::binaryPath(environment, home);
    if (!binary)
        return {};

    // A call that fails or runs out of time gives an empty reply, from which no records come.
    const auto list = [&binary](const QString &what) {
        return HerdrTool::runCLI(*binary, {what, u"list"_s}, listTimeout).value_or(QByteArray());
    };
    const QByteArray agents = list(u"agent"_s);
    QList<Record> found = records(Json::parse(agents).toObject());
    // The panes are asked for only if the call for agents did not succeed. An empty list from a
    // successful call stands, as it means that there are no agents.
    if (found.isEmpty() && !HerdrTool::cliSucceeded(agents))
        found = records(Json::parse(list(u"pane"_s)).toObject());
    return sessionCards(found, home, now);
}

QList<Record> HerdrHost::records(const QJsonObject &reply)
{
    if (!reply["error"_L1].toObject().isEmpty())
        return {};
    // A reply without a "result" object is itself taken as the root.
    const QJsonObject root = reply["result"_L1].toObject(reply);
    if (const auto agents = Json::as<QList<QJsonObject>>(root["agents"_L1]))
        return recordsOf(*agents);
    if (const auto panes = Json::as<QList<QJsonObject>>(root["panes"_L1])) {
        QList<Record> found = recordsOf(*panes);
        // The list of panes may also have some without an agent, such as plain shells, and these
        // get no card.
        found.removeIf([](const Record &record) { return !record.agent && !record.displayAgent; });
        return found;
    }
    // For a reply about a single agent. If there is none, the object is empty, has no pane id, and
    // yields no record.
    return recordsOf({root["agent"_L1].toObject()});
}

QList<AgentSession> HerdrHost::sessionCards(const QList<Record> &records, const QString &home, const QDateTime &now)
{
    QList<AgentSession> cards;
    for (const Record &record : records) {
        const QString id = "herdr:"_L1 + record.paneId.trimmed();
        // The first record of a pane wins. Ids are compared trimmed, so "3" and " 3" are the same
        // pane.
        if (std::ranges::count(cards, id, &AgentSession::id) > 0)
            continue;
        const std::optional<QString> agent = record.agent ? record.agent : record.displayAgent;
        const QString cwd = record.workingCwd();
        const QString status = record.statusRaw.trimmed();
        QList<SessionChatMessage> ask;
        // A blocked pane is idle by its status, as is every one that is not "working". Only this
        // message shows that it waits for the user.
        if (status == "blocked"_L1)
            ask << SessionChatMessage{.text = u"Waiting for your answer"_s, .pendingBlockingTool = true};
        const auto head = cwd.isEmpty() ? std::nullopt : GitBranchReader::read(cwd, home);
        // The time of the scan stands in as last activity, because recordsOf() reads no time from
        // the reply. The agent is kept as the model, apart from the source, which is "herdr-pane"
        // for agents of no known kind.
        cards << AgentSession{.id = id,
                              .source = cardSource(agent),
                              .cwd = cwd,
                              .projectName = projectName(record),
                              .gitBranch = head ? std::optional(head->branch) : std::nullopt,
                              .gitIsWorktree = head && head->isWorktree,
                              .model = agent,
                              .status = status == "working"_L1 ? SessionAgentStatus::Running : SessionAgentStatus::Idle,
                              .recentMessages = ask,
                              .lastActivity = now,
                              .parentSessionId = hostCardId,
                              .subtitle = cardSubtitle(record)};
    }
    return cards;
}

QList<AgentSession> HerdrHost::suppressDuplicateCLICards(QList<AgentSession> cards, const QString &home)
{
    using Key = std::pair<LiveAgentKind, QString>;
    // Two cards are the same if agent kind and folder agree. The agent is passed in because it
    // comes from the model text for Herdr's cards and from the source for all others.
    const auto keyOf = [&home](const QString &agent, const AgentSession &card) {
        return Key(LiveAgentKinds::fromSource(agent), Paths::standardized(card.cwd.trimmed(), home));
    };
    QList<Key> panes;
    for (const AgentSession &card : std::as_const(cards)) {
        // Herdr's own card stands for the application, not for a pane, and must not suppress
        // anything.
        if (!isHerdrSurface(card) || card.id.startsWith("app:"_L1))
            continue;
        // Without a known agent or a folder, a pane would match cards that have nothing to do with
        // it.
        if (const Key key = keyOf(card.modelText(), card); key.first != LiveAgentKind::Other && !key.second.isEmpty())
            panes << key;
    }
    if (!panes.isEmpty()) {
        cards.removeIf([&](const AgentSession &card) {
            // A pane with Claude in "/code/app" removes a Claude card from elsewhere for
            // "/code/app", but not one for "/code/web". Herdr's cards and those of host
            // applications stay.
            return !isHerdrSurface(card) && !card.isHostAppCard() && panes.contains(keyOf(card.source, card));
        });
    }
    return cards;
}
