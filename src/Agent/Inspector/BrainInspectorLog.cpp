/*
 * Keeps only the latest held-back line and the latest verdict, cut to a fixed length; each new
 * note replaces the one before.
 */
#include "Agent/Inspector/BrainInspectorLog.h"

#include "Platform/Platform.h"
#include "Platform/Text.h"

BrainInspectorLog &BrainInspectorLog::shared()
{
    return Platform::current().shared<BrainInspectorLog>();
}

void BrainInspectorLog::noteSuppressed(const QString &line)
{
    m_lastSuppressed = Text::first(line, 200);
}

void BrainInspectorLog::noteVerify(const QString &line)
{
    m_lastVerify = Text::first(line, 220);
}
