/*
 * Appends each change, then keeps only the newest 40: the 41st pushes out the oldest.
 */
#include "Hands/WorldDeltaStore.h"

#include "Platform/Platform.h"

constexpr qsizetype mostDeltas = 40;

WorldDeltaStore &WorldDeltaStore::shared()
{
    return Platform::current().shared<WorldDeltaStore>();
}

void WorldDeltaStore::append(const WorldDelta &delta)
{
    m_deltas << delta;
    m_deltas = recent(mostDeltas);
}
