#pragma once

#include "Dictation/Input/SpokenBetween.h"

#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

/// What dictation knows of other programs. Safe from any thread.
class ProgramTurns
{
public:
    struct Program
    {
        /// Held by whoever reads or writes the fields of that process, so that no text is read half written.
        std::mutex turn;
        std::vector<std::weak_ptr<SpokenBetween>> awaited; ///< the texts that are still to come
    };
    Program &of(int pid)
    {
        const std::scoped_lock lock(m_guard);
        return m_programs[pid];
    }

    /// A process that told of no field when it was given the time. It is not waited for again.
    std::atomic_int silentProgram = 0;

private:
    std::mutex m_guard;
    std::map<int, Program> m_programs;
};
