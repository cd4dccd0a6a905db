#pragma once

#include <atomic>
#include <map>
#include <mutex>

/// What dictation knows of other programs. Safe from any thread.
class ProgramTurns
{
public:
    /// Held by whoever reads or writes the fields of that process, so that no text is read half written.
    std::mutex &turn(int pid)
    {
        const std::scoped_lock lock(m_guard);
        return m_turns[pid];
    }

    /// A process that told of no field when it was given the time. It is not waited for again.
    std::atomic_int silentProgram = 0;

private:
    std::mutex m_guard;
    std::map<int, std::mutex> m_turns;
};
