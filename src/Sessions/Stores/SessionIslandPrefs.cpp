/*
 * Keeps what the user has hidden and renamed in memory, and mirrors it to a JSON file. Each edit
 * goes through change(), which under the lock alters the snapshot, raises the revision and queues
 * a copy for the background writer. Readers take their own copy under the same lock and work on it
 * after its release. Ids and project keys are brought into their stored form before they are
 * compared or kept, and SessionIslandPrefsPolicy picks the titles.
 */
#include "Sessions/Stores/SessionIslandPrefs.h"

#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/JsonFile.h"
#include "Platform/Text.h"
#include "Sessions/Stores/SessionIslandPrefsPolicy.h"

using namespace Qt::StringLiterals;

static constexpr qsizetype longestTitle = 80;

static QSet<QString> setOf(const QStringList &texts)
{
    return {texts.begin(), texts.end()};
}

// A set has no fixed order, so sorting makes equal sets give the same text in the file.
static QJsonArray sortedArray(const QSet<QString> &texts)
{
    QStringList list = texts.values();
    list.sort();
    return QJsonArray::fromStringList(list);
}

// Blank ids drop out and doubles collapse: " a ", "a" and "" give just "a".
static QSet<QString> trimmedIds(const QStringList &ids)
{
    QSet<QString> trimmed;
    for (const QString &id : ids)
        trimmed << id.trimmed();
    trimmed.remove({});
    return trimmed;
}

std::optional<SessionIslandPrefs::Snapshot> SessionIslandPrefs::Snapshot::fromJson(const QJsonObject &object)
{
    // A missing key must not cost the user what the others hold.
    std::optional<QStringList> ids, projects;
    std::optional<QJsonObject> titles;
    if (!Json::read(object, "hiddenIds"_L1, ids, "customTitles"_L1, titles, "hiddenProjects"_L1, projects))
        return {};
    Snapshot snapshot{.hiddenIds = setOf(ids.value_or(QStringList())),
                      .hiddenProjects = setOf(projects.value_or(QStringList()))};
    // Without titles there are no keys, so the loop body may dereference the optional.
    for (const QString &id : titles.value_or(QJsonObject()).keys()) {
        const auto title = Json::as<QString>(titles->value(id));
        // One title that can't be read as text rejects the whole snapshot, and the constructor
        // then starts with an empty one.
        if (!title)
            return {};
        snapshot.customTitles.insert(id, *title);
    }
    return snapshot;
}

QJsonObject SessionIslandPrefs::Snapshot::toJson() const
{
    QJsonObject titles;
    for (const auto &[id, title] : customTitles.asKeyValueRange())
        titles.insert(id, title);
    return {{"hiddenIds"_L1, sortedArray(hiddenIds)},
            {"customTitles"_L1, titles},
            {"hiddenProjects"_L1, sortedArray(hiddenProjects)}};
}

SessionIslandPrefs &SessionIslandPrefs::shared()
{
    return Platform::current().shared<SessionIslandPrefs>();
}

// m_path is declared before m_snapshot and so is ready when the file is loaded.
SessionIslandPrefs::SessionIslandPrefs()
    : m_path(BrillhavenAppSupport::applicationSupportDirectory() + "/Brillhaven/island-session-prefs.json"_L1),
      m_snapshot(JsonFile::load<Snapshot>(m_path).value_or(Snapshot()))
{
}

SessionIslandPrefs::Snapshot SessionIslandPrefs::snapshot() const
{
    const std::lock_guard lock(m_lock);
    return m_snapshot;
}

qint64 SessionIslandPrefs::revision() const
{
    const std::lock_guard lock(m_lock);
    return m_revision;
}

// The edit runs with the lock held, and the mutex is not recursive: an edit must touch m_snapshot
// directly and not call snapshot() or change(). Submitting under the lock queues the copies in the
// order of the edits, so an older state can't be queued after a newer one.
void SessionIslandPrefs::change(const std::function<void()> &edit)
{
    const std::lock_guard lock(m_lock);
    edit();
    ++m_revision;
    m_writer.submit([path = m_path, snapshot = m_snapshot] {
        return JsonFile::save(path, snapshot, {.readers = Files::Readers::OwnerOnly});
    });
}

int SessionIslandPrefs::hide(const QStringList &sessionIds)
{
    QSet<QString> ids = trimmedIds(sessionIds);
    // subtract() alters ids itself, leaving the new ones to be counted below. With "a" hidden, a
    // request for "a" and "b" leaves "b" and returns 1.
    if (!ids.isEmpty())
        change([&] { m_snapshot.hiddenIds.unite(ids.subtract(m_snapshot.hiddenIds)); });
    return int(ids.size());
}

void SessionIslandPrefs::hideProject(const QString &project)
{
    if (const QString key = SessionIslandPrefsPolicy::projectKey(project); !key.isEmpty())
        change([&] { m_snapshot.hiddenProjects << key; });
}

int SessionIslandPrefs::unhide(const QStringList &sessionIds)
{
    QSet<QString> ids = trimmedIds(sessionIds);
    // Here intersect() cuts ids down to those that were hidden, so the size below is the number
    // brought back.
    if (!ids.isEmpty())
        change([&] { m_snapshot.hiddenIds.subtract(ids.intersect(m_snapshot.hiddenIds)); });
    return int(ids.size());
}

bool SessionIslandPrefs::unhideProject(const QString &key)
{
    // The key is compared as it stands, so it must already have the form that projectKey() gives.
    const bool isHidden = snapshot().hiddenProjects.contains(key);
    if (isHidden)
        change([&] { m_snapshot.hiddenProjects.remove(key); });
    return isHidden;
}

void SessionIslandPrefs::clearAllHidden()
{
    // The fields not named here become empty, which clears both hidden sets while the titles
    // survive.
    change([this] { m_snapshot = {.customTitles = m_snapshot.customTitles}; });
}

void SessionIslandPrefs::setCustomTitle(const QString &sessionId, const QString &title)
{
    const QString id = sessionId.trimmed();
    if (id.isEmpty())
        return;
    change([&] {
        // Trimming comes before the cut, so leading blanks use up none of the permitted length.
        if (const QString kept = Text::first(title.trimmed(), longestTitle); kept.isEmpty())
            m_snapshot.customTitles.remove(id);
        else
            m_snapshot.customTitles.insert(id, kept);
    });
}

QString SessionIslandPrefs::givenTitle(const AgentSession &card) const
{
    return SessionIslandPrefsPolicy::customTitle(card, snapshot().customTitles);
}

QString SessionIslandPrefs::displayTitle(const AgentSession &card) const
{
    return SessionIslandPrefsPolicy::displayTitle(card, snapshot().customTitles);
}

QString SessionIslandPrefs::agentTitle(const AgentSession &card) const
{
    // Both values go in with one call, so a "%1" or "%2" inside a title is left as it is.
    return u"%1 in %2"_s.arg(card.sourceLabel(), displayTitle(card));
}
