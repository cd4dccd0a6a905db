/*
 * Callers share one changeable record, held by the current Platform.
 */
#include "Settings/ProviderAddresses.h"

#include "Platform/Platform.h"

ProviderAddresses &ProviderAddresses::current()
{
    return Platform::current().shared<ProviderAddresses>();
}
