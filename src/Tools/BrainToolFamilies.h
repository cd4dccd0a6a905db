#pragma once

#include "Tools/BrainTool.h"

/// The records themselves. A new tool is one of them, and a row of code in `Agent/Tools`.
namespace BrainToolFamilies {

QList<BrainTool> sessions();
QList<BrainTool> workspace();
QList<BrainTool> organizer();
QList<BrainTool> desktop();

} // namespace BrainToolFamilies
