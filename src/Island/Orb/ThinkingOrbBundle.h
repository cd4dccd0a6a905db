#pragma once

#include "Platform/Facilities/Bundle.h"

#include <QUrl>

#include <optional>

namespace ThinkingOrbBundle {

/// The orb as a web page, among the files of the program `main` and its resource bundle.
std::optional<QUrl> pageURL(const Bundle &main, const std::optional<Bundle> &resources);

} // namespace ThinkingOrbBundle
