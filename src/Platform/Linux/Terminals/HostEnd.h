#pragma once

#include "Platform/Linux/Children/Child.h"
#include "Platform/Linux/Terminals/TerminalRoad.h"
#include "Platform/Linux/Terminals/TerminalSeat.h"

/// The terminal program's own end of a device, borrowed for a moment: what is written there arrives as if typed,
/// whatever window has the focus. That takes the right to trace the terminal program, which some systems withhold.
class HostEnd : public TerminalRoad
{
public:
    explicit HostEnd(TerminalSeat seat) : m_seat(std::move(seat)) {}

    TerminalDelivery::Road kind() const override { return TerminalDelivery::Road::Device; }
    Handover paste(const QByteArray &text, const IsReady &isReady) override;
    Handover press(TerminalKey key, const IsReady &isReady) override;

private:
    Descriptor borrow() const;
    Handover put(const QByteArray &bytes, const IsReady &isReady) const;

    const TerminalSeat m_seat;
};
