/*
 * Remembers the last step of each agent and the last in each conversation, in two hashes that a
 * JSON file carries over to the next launch. `find` and `store` call `load` first, which reads the
 * file once; `save` writes it if something has changed since. `load` takes no lock itself, so it
 * may be called only with `m_guard` held.
 */
#include "Sessions/Discovery/CLI/TalkMemory.h"

#include "Platform/Storage/JsonFile.h"

using namespace Qt::StringLiterals;

// Applied to each of the two lists on saving; in memory nothing is dropped.
static constexpr qsizetype mostKept = 500; // of agents, and of conversations

struct TalkMemory::File
{
    QList<TalkStep> agents, talks;

    static std::optional<File> fromJson(const QJsonObject &object)
    {
        File file;
        return Json::read(object, "agents"_L1, file.agents, "talks"_L1, file.talks) ? std::optional(file)
                                                                                    : std::nullopt;
    }
    QJsonObject toJson() const { return {{"agents"_L1, Json::from(agents)}, {"talks"_L1, Json::from(talks)}}; }
};

std::optional<TalkStep> TalkStep::fromJson(const QJsonObject &object)
{
    TalkStep step;
    const bool isWhole = Json::read(object, "agent"_L1, step.agent, "talk"_L1, step.talk, "at"_L1, step.at);
    return isWhole ? std::optional(step) : std::nullopt;
}

QJsonObject TalkStep::toJson() const
{
    return {{"agent"_L1, agent}, {"talk"_L1, talk}, {"at"_L1, Json::from(at)}};
}

static QList<TalkStep> newest(const QHash<QString, TalkStep> &steps)
{
    QList<TalkStep> list = steps.values();
    // Newest first, so that the cut below drops the oldest.
    std::ranges::sort(list, std::greater(), &TalkStep::at);
    return list.mid(0, mostKept);
}

void TalkMemory::load()
{
    // Marked as loaded before reading, so a file that can't be understood leaves the memory empty
    // and isn't tried again.
    if (std::exchange(m_isLoaded, true) || m_path.isEmpty())
        return;
    const File file = Json::as<File>(JsonFile::read(m_path)).value_or(File());
    for (const TalkStep &step : file.agents)
        m_byAgent.insert(step.agent, step);
    for (const TalkStep &step : file.talks)
        m_byTalk.insert(step.talk, step);
}

std::optional<TalkStep> TalkMemory::find(const Steps &steps, const QString &key)
{
    const std::lock_guard lock(m_guard);
    load();
    const auto step = steps.constFind(key);
    return step == steps.cend() ? std::nullopt : std::optional(*step);
}

std::optional<TalkStep> TalkMemory::lastOf(const QString &agent)
{
    // The hash goes by reference and may still be empty here; `find` fills it under the lock
    // before it looks.
    return find(m_byAgent, agent);
}

std::optional<TalkStep> TalkMemory::lastIn(const QString &talk)
{
    return find(m_byTalk, talk);
}

void TalkMemory::store(const TalkStep &step)
{
    const std::lock_guard lock(m_guard);
    load();
    const auto put = [&](Steps &steps, const QString &key) {
        TalkStep &known = steps[key];
        // Storing a known step again is no news, so a scan that finds nothing new causes no
        // writing.
        m_hasNews |= known.agent != step.agent || known.talk != step.talk || known.at != step.at;
        known = step;
    };
    put(m_byTalk, step.talk);
    // Without this check, all steps of unknown agents would replace each other under the empty
    // key.
    if (!step.agent.isEmpty())
        put(m_byAgent, step.agent);
}

void TalkMemory::save()
{
    const std::lock_guard lock(m_guard);
    if (m_path.isEmpty() || !std::exchange(m_hasNews, false))
        return;
    // If that fails, the next news are saved with these.
    const File file{newest(m_byAgent), newest(m_byTalk)};
    std::ignore = Files::replace(m_path, Json::text(file.toJson()), Files::Readers::OwnerOnly);
}
