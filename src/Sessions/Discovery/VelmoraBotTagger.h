#pragma once

#include "Sessions/Hosts/VelmoraBotOwnershipPolicy.h"

#include <mutex>

class ScanContext;

/// Marks the cards whose agents the application Velmora Bot has started. Safe from any thread.
class VelmoraBotTagger
{
public:
    QList<AgentSession> tagVelmoraBotOwnership(QList<AgentSession> cards, const ScanContext &scan);

private:
    void refreshBundleRoots(const ScanContext &scan);

    std::mutex m_guard;
    std::optional<QDateTime> m_bundleRootsFoundAt;
    QStringList m_bundleRoots;
    VelmoraBotOwnershipPolicy::Retention m_retention;
};
