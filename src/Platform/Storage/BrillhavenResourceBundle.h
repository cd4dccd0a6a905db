#pragma once

#include "Platform/Facilities/Bundle.h"

#include <QList>
#include <QUrl>

#include <optional>

/// Finds the folder "Brillhaven_Brillhaven.bundle", which holds the program's icons, pages, scripts and tables.
namespace BrillhavenResourceBundle {

/// Where it may lie, the best place first.
QList<QUrl> candidateURLs(const Bundle &bundle);
/// Those that exist.
QList<Bundle> candidateBundles(const Bundle &bundle);

/// The one that belongs to the bundle. That of the running program is looked up once.
std::optional<Bundle> locate(const Bundle &bundle);

} // namespace BrillhavenResourceBundle
