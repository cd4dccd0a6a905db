#pragma once

#include <QDateTime>
#include <QHash>
#include <QJsonObject>

#include <mutex>
#include <optional>

/// An agent began a conversation, went back to it or was prompted in it.
struct TalkStep
{
    QString agent; ///< names the process for good; empty if none that runs took it
    QString talk;
    QDateTime at;

    static std::optional<TalkStep> fromJson(const QJsonObject &object);
    QJsonObject toJson() const;
};

/// The last known step of each agent and in each conversation. No agent's file tells who took it, so what was seen once is
/// kept from one launch to the next. Safe from any thread.
class TalkMemory
{
public:
    /// Without a file, nothing is kept.
    explicit TalkMemory(QString path = {}) : m_path(std::move(path)) {}

    std::optional<TalkStep> lastOf(const QString &agent);
    std::optional<TalkStep> lastIn(const QString &talk);
    void store(const TalkStep &step);
    /// Not for the main thread. Does nothing unless there is news.
    void save();

private:
    using Steps = QHash<QString, TalkStep>;
    struct File;

    void load();
    std::optional<TalkStep> find(const Steps &steps, const QString &key);

    const QString m_path;
    std::mutex m_guard;
    bool m_isLoaded = false;
    bool m_hasNews = false;
    Steps m_byAgent, m_byTalk;
};
