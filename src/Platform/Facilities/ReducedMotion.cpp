/*
 * Gets the shared setting object from the current `Platform`.
 */
#include "Platform/Facilities/ReducedMotion.h"

#include "Platform/Platform.h"

ReducedMotion &ReducedMotion::shared()
{
    return Platform::current().shared<ReducedMotion>();
}

#include "moc_ReducedMotion.cpp"
