/*
 * Keeps secrets in a map in memory, where an unknown name reads as an empty text.
 */
#include "Platform/Secrets.h"

QString Secrets::value(const QString &name) const
{
    return m_values.value(name);
}

void Secrets::set(const QString &name, const QString &value)
{
    if (value.isEmpty())
        m_values.remove(name);
    else
        m_values.insert(name, value);
}

#include "moc_Secrets.cpp"
