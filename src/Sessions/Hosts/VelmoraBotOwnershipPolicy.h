#pragma once

#include "Sessions/AgentSession.h"

#include <QHash>

#include <map>

/// Which sessions the application Velmora Bot has started.
namespace VelmoraBotOwnershipPolicy {

inline constexpr int longestWalk = 32;

struct Process
{
    int parentPID = 0;
    QString executablePath;
    quint64 startTicks = 0; ///< unlike a time of day, they stay when the clock is set
};
using ProcessMap = QHash<int, Process>;

bool liesUnder(const QString &path, const QStringList &roots);

/// The first of `pid` and its ancestors that runs from one of the folders. Without the application, none does.
std::optional<int> ownerRoot(int pid, const ProcessMap &processes, const QStringList &verifiedBundleRoots,
                             const QStringList &ownedDataRoots);
/// Whether all ancestors are known.
bool inspectionComplete(int pid, const ProcessMap &processes);

QList<AgentSession> includingLinkedChildren(QList<AgentSession> cards);

/// Keeps a card with the application for a while after its process has ended.
class Retention
{
public:
    struct Finding
    {
        bool liveVerified = false;
        bool inspectionComplete = false;
    };
    AgentSession apply(AgentSession card, Finding finding, const QDateTime &now);

private:
    using Key = std::tuple<QString, QString, QString>; // id, source, folder
    std::map<Key, QDateTime> m_observed;
};

} // namespace VelmoraBotOwnershipPolicy
