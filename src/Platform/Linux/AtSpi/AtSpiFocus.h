#pragma once

#include "Platform/Facilities/Accessibility.h"

#include <QDBusConnection>
#include <QDBusMessage>
#include <QObject>

#include <mutex>

/// Knows which control has the keys. Safe from any thread.
class AtSpiFocus : public QObject
{
    Q_OBJECT

public:
    void follow(QDBusConnection bus);
    /// The control of `program` that has the keys: the one that was announced last and still has them, else it is
    /// looked for, briefly.
    std::optional<AccessibleElement> within(const QDBusConnection &bus, const AccessibleElement &program) const;

private:
    Q_SLOT void noteState(const QDBusMessage &signal);

    void remember(const AccessibleElement &element) const;

    mutable std::mutex m_guard;
    mutable QList<AccessibleElement> m_announced; ///< the latest first
};
