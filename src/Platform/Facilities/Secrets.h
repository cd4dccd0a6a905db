#pragma once

#include <QMap>
#include <QObject>
#include <QString>

#include <mutex>

/// API keys and tokens by name. All are read into memory at start: a getter never waits, and says "none" until then.
/// This base class forgets them at the end of the process. Safe from any thread.
class Secrets : public QObject
{
    Q_OBJECT

public:
    /// Empty if there is none.
    virtual QString value(const QString &name) const;
    /// An empty value removes the secret.
    virtual void set(const QString &name, const QString &value);

    /// False until the stored secrets have been read.
    virtual bool isReady() const { return true; }
    /// Sent on the main thread, and again when more secrets turn up later.
    Q_SIGNAL void ready();

protected:
    mutable std::mutex m_guard;
    QMap<QString, QString> m_values;
};
