#pragma once

#include "Platform/Linux/Children/Child.h"
#include "Platform/Linux/Terminals/TerminalSeat.h"

/// A process's own end of its terminal. What is written here is shown; nothing is ever read.
class TerminalDevice
{
public:
    explicit TerminalDevice(TerminalSeat seat);

    Listening listening() const;
    /// The process reads whole lines and shows nothing of them, as one that asks for a password does.
    bool hidesTyping() const;
    QDateTime unreadSince() const;
    QDateTime drawnAt() const;
    int columns() const;
    void show(const QByteArray &bytes) const;

    /// Begins to notice reads; false if that is not possible.
    [[nodiscard]] bool watch();
    void forgetReads();
    /// Whether a process has read from the device since `forgetReads`.
    bool wasRead();

    bool hasUnreadInput() const;
    void dropUnreadInput() const;

private:
    const TerminalSeat m_seat;
    const Descriptor m_file;
    Descriptor m_reads;
    bool m_wasRead = false;
};
