#pragma once

#include "Platform/Facilities/Bundle.h"
#include "Platform/Storage/Folders.h"

/// Where this desktop keeps the user's files, and where the running program lies.
namespace SystemPlaces {

Folders folders();
Bundle bundle();

} // namespace SystemPlaces
