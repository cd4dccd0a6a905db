/*
 * Fetches the list of cloud agents and keeps it as cards for 45 seconds. cachedSessions() answers
 * at once from the cache and, if that is old, has refreshIfStale() queue a fetchOnce() on the main
 * thread. The lock guards the cache, the mark for a running fetch and the generation, and at most
 * one fetch runs at a time. A reset raises the generation, by which a fetch that is still running
 * learns that its answer is outdated.
 */
#include "Sessions/Hosts/CursorCloudAgentClient.h"

#include "Platform/Background.h"
#include "Platform/Json.h"
#include "Platform/Network/Http.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"
#include "Sessions/Hosts/CursorCloudKeyStore.h"
#include "Settings/CursorCloudSettings.h"

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

constexpr auto freshness = 45s;

struct Item
{
    QString id;
    std::optional<QString> name, status, url, createdAt, updatedAt, latestRunId;

    static std::optional<Item> fromJson(const QJsonObject &object)
    {
        Item item;
        const bool isWhole = Json::read(object, "id"_L1, item.id, "name"_L1, item.name, "status"_L1, item.status,
                                        "url"_L1, item.url, "createdAt"_L1, item.createdAt, "updatedAt"_L1,
                                        item.updatedAt, "latestRunId"_L1, item.latestRunId);
        return isWhole ? std::optional(item) : std::nullopt;
    }
};

SessionAgentStatus mapStatus(const std::optional<QString> &status)
{
    // A missing or unknown status counts as idle.
    const bool isAtWork =
        Text::isAmong(status.value_or(QString()).toUpper(), {u"ACTIVE", u"RUNNING", u"CREATING", u"PENDING"});
    return isAtWork ? SessionAgentStatus::Running : SessionAgentStatus::Idle;
}

QDateTime activityTime(const Item &item, const QDateTime &now)
{
    for (const std::optional<QString> &text : {item.updatedAt, item.createdAt}) {
        // A time without zone or offset is read as local time and passed over:
        // "2024-05-01T10:00:00" is refused, the same with "Z" at its end is taken. If neither
        // field will do, the agent counts as active now.
        const QDateTime time = QDateTime::fromString(text.value_or(QString()), Qt::ISODateWithMs);
        if (time.isValid() && time.timeSpec() != Qt::LocalTime)
            return time;
    }
    return now;
}

Http::Request listRequest(const QString &key)
{
    // Basic authentication with the key as user name and an empty password, hence the colon at its
    // end.
    return {.url = QUrl(BrillhavenSettings::cursorCloudBaseURL() + "/v1/agents?limit=50"_L1),
            .headers = {{"Authorization", "Basic " + QByteArray(key.toUtf8() + ':').toBase64()},
                        {"Accept", "application/json"},
                        {"User-Agent", "Brillhaven"}},
            .limit = 12s,
            .limitInAll = 14s};
}

} // namespace

CursorCloudAgentClient &CursorCloudAgentClient::shared()
{
    return Platform::current().shared<CursorCloudAgentClient>();
}

QList<AgentSession> CursorCloudAgentClient::cachedSessions()
{
    if (CursorCloudKeyStore::apiKey())
        refreshIfStale(Force::No);
    // Taken only after the refresh, because refreshIfStale() takes the same lock and a std::mutex
    // cannot be locked twice by one thread.
    const std::lock_guard lock(m_lock);
    return m_cache ? m_cache->sessions : QList<AgentSession>();
}

void CursorCloudAgentClient::resetCache()
{
    {
        const std::lock_guard lock(m_lock);
        m_cache.reset();
        ++m_generation;
    }
    // If a fetch is still running, this call does nothing. That fetch then finds the new
    // generation and starts the next one itself.
    refreshIfStale(Force::Yes);
}

void CursorCloudAgentClient::refreshIfStale(Force force)
{
    const std::lock_guard lock(m_lock);
    // A cache of 44 seconds is fresh, one of 45 is not. Force::Yes passes over this age but not
    // over a running fetch.
    const bool isFresh = m_cache && Platform::current().clock->elapsed() - m_cache->at < freshness;
    if (m_inflight || (isFresh && force == Force::No))
        return;
    m_inflight = true;
    // The token is copied into the function, so it can be tested without touching the object,
    // which may be gone by then.
    const auto fetch = [this, generation = m_generation, stop = m_life.token()] {
        if (!stop.stop_requested())
            fetchOnce(generation, stop);
    };
    // The application object lives on the main thread, so the fetch starts there whichever thread
    // asked for it.
    QMetaObject::invokeMethod(QCoreApplication::instance(), fetch, Qt::QueuedConnection);
}

QCoro::Task<> CursorCloudAgentClient::fetchOnce(int generation, std::stop_token stop)
{
    const std::optional<QString> key = co_await Background::ResultOf([] { return CursorCloudKeyStore::apiKey(); });
    QByteArray body;
    int status = 0;
    if (key && !stop.stop_requested()) {
        const auto answer = co_await Http::send(listRequest(*key), stop);
        body = answer ? answer->body : answer.error().answer.body;
        status = answer ? answer->status : answer.error().answer.status;
    }
    // After a stop the object may no longer exist, so this test must come before any use of its
    // members.
    if (stop.stop_requested())
        co_return;

    const Clock &clock = *Platform::current().clock;
    std::unique_lock lock(m_lock);
    m_inflight = false;
    if (generation != m_generation) {
        // The lock is released before this call and before onKeyRefused, since both may come back
        // to code that takes it.
        lock.unlock();
        refreshIfStale(Force::Yes);
    } else if (key) {
        // A failed request is stored with its time as well, so the next ordinary try waits for the
        // 45 seconds too.
        m_cache = Cache{clock.elapsed(), sessions(body, clock.now())};
        lock.unlock();
        if (status == 401 && onKeyRefused)
            onKeyRefused();
    }
}

QList<AgentSession> CursorCloudAgentClient::sessions(const QByteArray &answer, const QDateTime &now)
{
    const QJsonValue response = Json::parse(answer);
    const QList<Item> items = Json::as<QList<Item>>(response["items"_L1]).value_or(QList<Item>());
    QList<AgentSession> cards;
    for (const Item &item : items) {
        const QString id = item.id.trimmed();
        if (id.isEmpty())
            continue;
        const QString name = item.name.value_or(QString()).trimmed();
        const QString link = item.url.value_or(QString()).trimmed();
        // The folder field holds the agent's link here, not a local path.
        cards << AgentSession{.id = "cursor-cloud:"_L1 + id,
                              .source = u"cursor-cloud"_s,
                              .cwd = link,
                              .projectName = name.isEmpty() ? id : name,
                              .status = mapStatus(item.status),
                              .lastActivity = activityTime(item, now),
                              .subtitle = item.url ? std::optional(link) : std::nullopt};
    }
    return cards;
}
