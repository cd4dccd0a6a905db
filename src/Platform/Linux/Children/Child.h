#pragma once

#include "Platform/Children/ChildProcess.h"

#include <functional>
#include <utility>

#include <unistd.h>

/// An open file that closes itself.
class Descriptor
{
public:
    Descriptor() = default;
    explicit Descriptor(int number) : m_number(number) {}
    Descriptor(Descriptor &&other) noexcept : m_number(std::exchange(other.m_number, -1)) {}
    Descriptor &operator=(Descriptor &&other) noexcept
    {
        std::swap(m_number, other.m_number);
        return *this;
    }
    ~Descriptor()
    {
        if (m_number >= 0)
            ::close(m_number);
    }

    operator int() const { return m_number; }

private:
    int m_number = -1;
};

/// A started program and the near ends of its pipes. `QProcess` would copy Brillhaven's whole memory map for each
/// start, which stalls the panel, and would leave Brillhaven's open files to the program.
class Child
{
public:
    using Moment = std::chrono::steady_clock::time_point;

    /// With an open `errorsFile`, errors go there and are not kept.
    explicit Child(const ChildProcess::Command &command, int errorsFile = -1);
    ~Child();
    Child(const Child &) = delete;
    Child &operator=(const Child &) = delete;

    /// Why it does not run, as the system numbers errors; 0 if it does.
    int problem() const { return m_problem; }
    /// The process id; 0 after `result`.
    int id() const { return m_id; }
    int endSignal() const { return m_end; }

    /// Takes in what the program writes until `isOver`, or until the deadline. `wake` interrupts the wait.
    void watch(Moment deadline, const std::function<bool()> &isOver, int wake = -1);
    bool hasEnded() const { return m_hasEnded; }
    /// Neither the program nor one that it started holds an output any more.
    bool isSilent() const { return m_hasEnded && m_output.source < 0 && m_errors.source < 0; }

    void signalGroup(int signal) const;
    const QByteArray &written() const { return m_output.kept; }
    /// Waits for the end of the program.
    ChildProcess::Finished result();

private:
    /// One output of the program. It is read to its end, or the program would stand still.
    struct Output
    {
        Descriptor source;
        qsizetype limit;
        bool keepsEnd;
        QByteArray kept = {};

        qsizetype read();
        void readRest();
        void letOthersWriteOn() const;
    };

    int start(const ChildProcess::Command &command, int errorsFile);

    int m_id = 0;
    Descriptor m_end; ///< readable once the program has ended
    Output m_output;
    Output m_errors;
    bool m_hasEnded = false;
    int m_problem;
};
