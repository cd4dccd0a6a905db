#pragma once

#include <QtGlobal>

namespace IslandDisplayMetrics {

/// How often the island's window was laid out since the launch. Main thread only.
inline quint64 layouts = 0;

} // namespace IslandDisplayMetrics
