#pragma once

namespace FreedMemory {

/// To the system, which doesn't get it by itself. Takes some milliseconds: not for the main thread.
void giveBack();

} // namespace FreedMemory
