/*
 * Keeps secrets in a map under a lock, and reads return copies.
 */
#include "Platform/Facilities/Secrets.h"

QString Secrets::value(const QString &name) const
{
    const std::scoped_lock lock(m_guard);
    return m_values.value(name);
}

void Secrets::set(const QString &name, const QString &value)
{
    const std::scoped_lock lock(m_guard);
    // Nothing empty is stored, so `value` can use empty for "none".
    if (value.isEmpty())
        m_values.remove(name);
    else
        m_values.insert(name, value);
}

#include "moc_Secrets.cpp"
