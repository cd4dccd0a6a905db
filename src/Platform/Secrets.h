#pragma once

#include <QMap>
#include <QObject>
#include <QString>

/// Keys and tokens. All are read into memory at start: a getter never waits, and says "none" until then.
/// This one forgets them at the end of the process.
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
    Q_SIGNAL void ready();

protected:
    QMap<QString, QString> m_values;
};
