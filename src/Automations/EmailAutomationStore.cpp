/*
 * Keeps rules, runs and seen ids as three JSON lists on disk. Reads go through listIn, and changes
 * through rewrite, which loads a list, lets a callback alter it and saves it whole. One lock
 * shared by all instances covers these steps, so stores made for separate jobs don't undo each
 * other's changes. Nothing is cached between calls.
 */
#include "Automations/EmailAutomationStore.h"

#include "Platform/Log.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/JsonFile.h"
#include "Platform/Storage/Paths.h"

#include <mutex>

using namespace Qt::StringLiterals;
using Rules = QList<EmailAutomationRule>;
using Runs = QList<EmailAutomationRun>;

constexpr qsizetype keptRuns = 80;
constexpr qsizetype keptIds = 400;

// Recursive, because rewrite holds it while listIn takes it again on the same thread. A plain
// mutex would deadlock there.
static std::recursive_mutex guard;

template<typename List>
static List listIn(const QString &path)
{
    const std::scoped_lock lock(guard);
    return JsonFile::load<List>(path).value_or(List());
}

/// `change` says whether to write.
template<typename List, typename Change>
static bool rewrite(const QString &path, Change change)
{
    // Held from load to save: if two threads each added an id to the same old list, the later save
    // would drop the other's.
    const std::scoped_lock lock(guard);
    List list = listIn<List>(path);
    if (!change(list))
        return false;
    const auto saved = JsonFile::save(path, list, {.readers = Files::Readers::OwnerOnly});
    if (!saved)
        log(u"[EmailAutomation] save %1 failed: %2"_s.arg(Paths::lastComponent(path), saved.error().sentence));
    return bool(saved);
}

static QString pathOf(QLatin1StringView name)
{
    return BrillhavenAppSupport::applicationSupportDirectory() + "/Brillhaven/Automations/"_L1 + name;
}

EmailAutomationStore::EmailAutomationStore()
    : m_rules(pathOf("email-automations.json"_L1)),
      m_runs(pathOf("email-automation-runs.json"_L1)),
      m_seen(pathOf("email-automation-seen.json"_L1))
{
}

Rules EmailAutomationStore::loadRules() const
{
    return listIn<Rules>(m_rules);
}

QString EmailAutomationStore::loss() const
{
    return JsonFile::missingContent(m_rules);
}

bool EmailAutomationStore::upsert(const EmailAutomationRule &rule) const
{
    return rewrite<Rules>(m_rules, [&](Rules &rules) {
        // An edited rule keeps its place. The order matters, since the service fires the first
        // rule that matches.
        if (const auto stored = std::ranges::find(rules, rule.id, &EmailAutomationRule::id); stored != rules.end())
            *stored = rule;
        else
            rules.prepend(rule);
        return true;
    });
}

bool EmailAutomationStore::deleteRule(const QString &id) const
{
    return rewrite<Rules>(m_rules, [&](Rules &rules) {
        return rules.removeIf([&](const EmailAutomationRule &rule) { return rule.id == id; }) > 0;
    });
}

bool EmailAutomationStore::changeRule(const QString &id, const std::function<void(EmailAutomationRule &)> &change) const
{
    return rewrite<Rules>(m_rules, [&](Rules &rules) {
        const auto stored = std::ranges::find(rules, id, &EmailAutomationRule::id);
        if (stored != rules.end())
            change(*stored);
        return stored != rules.end();
    });
}

Runs EmailAutomationStore::loadRuns() const
{
    return listIn<Runs>(m_runs);
}

bool EmailAutomationStore::appendRun(const EmailAutomationRun &run) const
{
    return rewrite<Runs>(m_runs, [&](Runs &runs) {
        // The new run and up to 79 earlier ones make 80, so the oldest falls off the end.
        runs = Runs{run} + runs.mid(0, keptRuns - 1);
        return true;
    });
}

QStringList EmailAutomationStore::loadSeen() const
{
    return listIn<QStringList>(m_seen);
}

bool EmailAutomationStore::markSeenMany(const QStringList &ids) const
{
    return !ids.isEmpty() && rewrite<QStringList>(m_seen, [&](QStringList &seen) {
        for (const QString &id : ids) {
            // An id that is marked again moves to the end, so the cut below drops those marked
            // longest ago: of 405 ids the first five go. The minimum is needed because last() must
            // not be asked for more than the list holds.
            seen.removeAll(id);
            seen << id;
        }
        seen = seen.last(std::min(seen.size(), keptIds));
        return true;
    });
}
