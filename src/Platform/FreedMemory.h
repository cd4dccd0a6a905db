#pragma once

namespace FreedMemory {

/// Returns memory that the program has freed to the system, which doesn't get it by itself. Takes some milliseconds:
/// not for the main thread.
void giveBack();

} // namespace FreedMemory
