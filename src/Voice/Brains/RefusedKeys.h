#pragma once

#include <QObject>
#include <QSet>

struct BrainConfig;

/// Remembers the keys and sign-ins that a provider has refused: that one is there says nothing then.
class RefusedKeys : public QObject
{
    Q_OBJECT

public:
    static RefusedKeys &shared();

    /// What this answer to a request with the brain's key says of that key. 0 is no answer.
    void note(const BrainConfig &brain, int status);
    bool contains(const BrainConfig &brain) const;

Q_SIGNALS:
    void changed();

private:
    QSet<QByteArray> m_digests;
};
