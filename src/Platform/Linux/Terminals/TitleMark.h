#pragma once

#include "Platform/Linux/Terminals/TerminalDevice.h"

/// Puts a word into the title of one tab, by which its window is found. The old title comes back when this object ends.
class TitleMark
{
public:
    virtual ~TitleMark() = default;
    virtual void show(const QString &word) = 0;
};

/// Sets the title as the process itself would.
class DeviceTitleMark : public TitleMark
{
public:
    explicit DeviceTitleMark(const TerminalSeat &seat) : m_device(seat) { m_device.show("\x1b[22;2t"); }
    ~DeviceTitleMark() override { m_device.show("\x1b[23;2t"); }

    void show(const QString &word) override { m_device.show("\x1b]2;" + word.toUtf8() + '\a'); }

private:
    const TerminalDevice m_device;
};
