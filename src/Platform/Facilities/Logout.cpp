/*
 * Fetches the `Logout` through the current platform's `shared`, and keeps none here.
 */
#include "Platform/Facilities/Logout.h"

#include "Platform/Platform.h"

Logout &Logout::shared()
{
    return Platform::current().shared<Logout>();
}

#include "moc_Logout.cpp"
