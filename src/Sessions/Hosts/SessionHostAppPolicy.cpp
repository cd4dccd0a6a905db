/*
 * Decides which host application a session belongs to and groups the sessions under one card per
 * host. The fold sorts cards into a bucket for each host, retitles the children and puts a newly
 * made parent before them. The rollup later rebuilds such parents from children that already name
 * them. Both make the parent from its children, so status, subtitle and messages follow those.
 * Facts from the disk come in through House, which is read beforehand.
 */
#include "Sessions/Hosts/SessionHostAppPolicy.h"

#include "Platform/Storage/Paths.h"
#include "Sessions/CardsById.h"
#include "Sessions/Hosts/HostAppLabelPolicy.h"
#include "Sessions/SessionOrder.h"

#include <QDir>

using namespace Qt::StringLiterals;
using namespace SessionHostAppPolicy;

namespace {

/// What one fold has found of a host.
struct Bucket
{
    // The host's own card among the input. Once there are children, little of it survives in the
    // new parent: its time in both uses, and in rollupParents also its folder and id.
    std::optional<AgentSession> parent;
    QList<AgentSession> children;
};

} // namespace

static constexpr auto idPrefix = "app:"_L1;

static QString parentId(SessionHostApp host)
{
    return idPrefix + Cases::rawValue(host);
}

static std::optional<SessionHostApp> hostOfId(QStringView id)
{
    // "app:herdr" gives Herdr. An unknown name after the prefix gives none.
    return id.startsWith(idPrefix) ? Cases::fromRawValue<SessionHostApp>(id.sliced(idPrefix.size())) : std::nullopt;
}

/// The host whose own card this is.
static std::optional<SessionHostApp> representedHost(const AgentSession &card)
{
    // The source is asked first, so a card whose source is a host's name counts as that host's
    // own, whatever its id.
    const auto host = Cases::fromRawValue<SessionHostApp>(card.source);
    return host ? host : hostOfId(card.id);
}

static QString houseDirForHost(SessionHostApp host, const House &house)
{
    // A House carries only Crewhall's folder; the other host's is derived from the home folder.
    return host == SessionHostApp::Crewhall ? house.folder : defaultHouseDir(host, house.home);
}

static SessionAgentStatus busiestStatus(const QList<AgentSession> &cards)
{
    // The order of this list is the ranking: one running child outweighs any number of processing
    // ones.
    for (const SessionAgentStatus status : {SessionAgentStatus::Running, SessionAgentStatus::Processing}) {
        if (std::ranges::count(cards, status, &AgentSession::status) > 0)
            return status;
    }
    return SessionAgentStatus::Idle;
}

// Needs at least one child, for the newest lends its messages and transcript. Both callers see to
// that. An earlier parent can only move the time of last activity forward.
static AgentSession makeParent(SessionHostApp host, const Bucket &bucket, const QString &houseDir, const QString &home)
{
    const AgentSession &newest = SessionOrder::newest(bucket.children);
    return {.id = parentId(host),
            .source = Cases::rawValue(host),
            .cwd = HostAppLabelPolicy::normalizedPath(houseDir, home),
            .projectName = Cases::label(host),
            .status = busiestStatus(bucket.children),
            .recentMessages = newest.recentMessages,
            .lastActivity =
                bucket.parent ? std::max(newest.lastActivity, bucket.parent->lastActivity) : newest.lastActivity,
            .transcriptPath = newest.transcriptPath,
            .subtitle = HostAppLabelPolicy::parentSubtitle(bucket.children)};
}

static AgentSession makeChild(AgentSession card, SessionHostApp host, const House &house)
{
    // The parent's id is set before anything else reads the card, and rollupParents finds the
    // children by it later.
    card.parentSessionId = parentId(host);
    if (const auto title = HostAppLabelPolicy::titledChild(card, houseDirForHost(host, house), house.home)) {
        card.projectName = title->title;
        // The derived subtitle only fills a gap and doesn't replace one that the card brought
        // along.
        if (card.subtitleText().isEmpty() && title->subtitle)
            card.subtitle = title->subtitle;
    }
    return card;
}

static QList<AgentSession> assembledHost(SessionHostApp host, Bucket bucket, const House &house)
{
    const bool isCrewhall = host == SessionHostApp::Crewhall;
    // Without agents, Crewhall's own card stays as it came, but Herdr's is dropped.
    if (bucket.children.isEmpty())
        return isCrewhall && bucket.parent ? QList{*bucket.parent} : QList<AgentSession>();
    // Must come before makeParent, whose subtitle counts the children: three turns of one teammate
    // are to read "1 agent".
    if (isCrewhall)
        bucket.children = HostAppLabelPolicy::collapseSiblingTurns(bucket.children);
    return QList{makeParent(host, bucket, houseDirForHost(host, house), house.home)} + bucket.children;
}

QString SessionHostAppPolicy::defaultHouseDir(SessionHostApp host, const QString &home)
{
    return Paths::standardized(host == SessionHostApp::Crewhall ? u"~/.crewhall"_s : u"~/.config/herdr"_s, home);
}

House SessionHostAppPolicy::readHouse(const QString &home)
{
    House house{home, defaultHouseDir(SessionHostApp::Crewhall, home)};
    const QDir projects(house.folder + "/projects"_L1);
    // Files count as well as folders. If the folder doesn't exist, the list is empty and no
    // project is matched by name.
    for (const QString &name : projects.entryList(QDir::AllEntries | QDir::System | QDir::NoDotAndDotDot))
        house.projectSlugs << name.toLower();
    return house;
}

std::optional<SessionHostApp> SessionHostAppPolicy::hostApp(const QString &cwd, const QString &houseDir,
                                                            const QString &home)
{
    const QString folder = HostAppLabelPolicy::normalizedPath(cwd, home);
    // The slash put in front lets a path that begins with "crewhall-cli-" match like one further
    // down, while "my-crewhall-cli-x" still doesn't. Case is ignored for this test.
    const bool isCrewhall = Paths::isWithin(folder, HostAppLabelPolicy::normalizedPath(houseDir, home))
        || folder.toLower().prepend(u'/').contains(u"/crewhall-cli-");
    return isCrewhall ? std::optional(SessionHostApp::Crewhall) : std::nullopt;
}

// The order matters: explicit marks, such as the source and the parent's id, are asked before the
// guesses from folders and project names. The first match decides.
std::optional<SessionHostApp> SessionHostAppPolicy::hostApp(const AgentSession &card, const House &house)
{
    if (card.isVelmoraBotActivity())
        return {};
    if (const auto host = representedHost(card))
        return host;
    if (const auto host = hostOfId(card.parentSessionIdText()))
        return host;
    if (isHerdrSurface(card))
        return SessionHostApp::Herdr;
    // The transcript's path is tested like a working folder, so a session that ran elsewhere still
    // counts if its transcript lies in the house. The name is lowered because the slugs are.
    const bool isCrewhall = hostApp(card.cwd, house.folder, house.home)
        || hostApp(card.transcriptPathText(), house.folder, house.home)
        || house.projectSlugs.contains(card.projectName.trimmed().toLower());
    return isCrewhall ? std::optional(SessionHostApp::Crewhall) : std::nullopt;
}

bool SessionHostAppPolicy::isHerdrSurface(const AgentSession &card)
{
    return card.source == "herdr"_L1 || card.source == "herdr-pane"_L1 || card.id.startsWith("herdr:"_L1)
        || card.id == "app:herdr"_L1 || card.parentSessionId == "app:herdr"_L1;
}

std::optional<QUrl> SessionHostAppPolicy::focusURL(const AgentSession &card)
{
    // An absent host also differs from Crewhall, so ordinary cards and Herdr's get no address.
    if (representedHost(card) != SessionHostApp::Crewhall)
        return {};
    return QUrl(u"http://127.0.0.1:5188"_s);
}

QList<AgentSession> SessionHostAppPolicy::fold(const QList<AgentSession> &cards, const House &house)
{
    QList<AgentSession> folded;
    folded.reserve(cards.size());
    QMap<SessionHostApp, Bucket> buckets;
    for (const AgentSession &card : cards) {
        // Persona cards and children of ordinary sessions aren't drawn into a host by their
        // folder. Children of a host pass, so cards that were folded before are sorted in again.
        const bool staysApart = card.isPersonaCard() || (card.parentSessionId && !card.isHostedByApp());
        if (const auto represented = representedHost(card)) {
            auto &parent = buckets[*represented].parent;
            // The most recent of several own cards wins, and of equally recent ones the last.
            if (!parent || card.lastActivity >= parent->lastActivity)
                parent = card;
        } else if (const auto host = staysApart ? std::nullopt : hostApp(card, house)) {
            buckets[*host].children << makeChild(card, *host, house);
        } else {
            folded << card;
        }
    }
    // The map is sorted by the enum, so Crewhall's group comes before Herdr's whatever the order
    // of the input.
    for (const auto &[host, bucket] : buckets.asKeyValueRange())
        folded << assembledHost(host, bucket, house);
    return folded;
}

QList<AgentSession> SessionHostAppPolicy::rollupParents(const QList<AgentSession> &cards, const QString &home)
{
    CardsById result(cards.size());
    QMap<QString, Bucket> buckets;
    for (const AgentSession &card : cards) {
        // Every card goes in before any parent is looked up, so a parent may stand after its
        // children in the input.
        result.put(card);
        if (card.isHostedByApp())
            buckets[*card.parentSessionId].children << card;
    }
    for (auto [id, bucket] : buckets.asKeyValueRange()) {
        if (const AgentSession *existing = result.find(id))
            bucket.parent = *existing;
        // An existing parent decides the host; the id is read only when there is none. If no host
        // comes of it, the cards stay as they are.
        const auto host = bucket.parent ? representedHost(*bucket.parent) : hostOfId(id);
        if (!host)
            continue;
        // Keeps the folder the parent already had, since this function gets no House and could
        // otherwise only assume the default.
        const bool hasFolder = bucket.parent && !bucket.parent->cwd.isEmpty();
        AgentSession parent =
            makeParent(*host, bucket, hasFolder ? bucket.parent->cwd : defaultHouseDir(*host, home), home);
        parent.id = id; // the one that its children name
        result.put(parent);
    }
    return std::move(result).cards();
}
