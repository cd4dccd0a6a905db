#pragma once

#include "Platform/Facilities/Bundle.h"

#include <QList>
#include <QUrl>

#include <optional>

/// Finds the folder "Brillhaven_Brillhaven.bundle", which holds the program's icons, pages, scripts and tables.
namespace BrillhavenResourceBundle {

/// Where the folder may lie, the best place first.
QList<QUrl> candidateURLs(const Bundle &bundle);
/// The candidates that exist.
QList<Bundle> candidateBundles(const Bundle &bundle);

/// The folder that belongs to the bundle. That of the running program is looked up only once.
std::optional<Bundle> locate(const Bundle &bundle);

} // namespace BrillhavenResourceBundle
