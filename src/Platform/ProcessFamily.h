#pragma once

#include "Platform/Facilities/Processes.h"

namespace ProcessFamily {

/// The process itself first, then those that started it; `most` in all, without the first process of the system.
inline QList<int> withAncestors(int pid, int most, const Processes &processes)
{
    QList<int> family;
    for (; pid > 1 && family.size() < most; pid = processes.status(pid).value_or(Processes::Status()).parent)
        family << pid;
    return family;
}

} // namespace ProcessFamily
