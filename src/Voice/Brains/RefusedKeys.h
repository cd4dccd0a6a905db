#pragma once

#include <QObject>

struct BrainConfig;

/// Remembers, also after a restart, the keys and sign-ins that a provider has refused, so that a stored key alone doesn't
/// count as a working one.
class RefusedKeys : public QObject
{
    Q_OBJECT

public:
    static RefusedKeys &shared();

    /// Learns from the status of an answer whether the brain's key was refused. 0 stands for no answer.
    void note(const BrainConfig &brain, int status);
    bool contains(const BrainConfig &brain) const;

Q_SIGNALS:
    void changed();
};
