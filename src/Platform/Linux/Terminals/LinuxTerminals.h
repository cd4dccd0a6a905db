/*
 * Declares the Linux side of `Terminals`: each public call but the constructor overrides a virtual
 * one of that interface, so callers can work through the base class. Terminals are addressed by
 * `TerminalProcess` and windows by `DesktopWindow`, and what acts on a terminal returns a
 * coroutine to be awaited, except `endScrolling`. The class adds no state of its own but the
 * reference to the platform.
 */
#pragma once

#include "Platform/Facilities/Terminals.h"

class Platform;

class LinuxTerminals : public Terminals
{
public:
    explicit LinuxTerminals(Platform &platform) : m_platform(platform) {}

    Listening listening(TerminalProcess process) const override;
    QString host(TerminalProcess process) const override;
    QDateTime untouchedSince(TerminalProcess process) const override;
    QDateTime drawnAt(TerminalProcess process) const override;
    std::optional<TerminalScreen> screen(TerminalProcess process) const override;
    QString paneTitle(TerminalProcess process) const override;
    bool readsUnseen(const DesktopWindow &window) const override;
    void endScrolling(const DesktopWindow &window) const override;
    TerminalPlace placeIn(const DesktopWindow &window, TerminalProcess process) const override;
    QCoro::Task<TerminalFront> bringToFront(TerminalProcess process, Reach reach) override;
    QCoro::Task<TerminalDelivery> sendLine(TerminalProcess process, QString text, MayPressReturn mayPressReturn = {},
                                           std::stop_token stop = {}, TerminalKey end = TerminalKey::Return) override;
    QCoro::Task<TerminalDelivery> press(TerminalProcess process, TerminalKey key, std::stop_token stop = {}) override;
    QCoro::Task<Opened> open(QString folder, QString line, std::stop_token stop) override;

private:
    /* Held by reference, so the platform must outlive this object. */
    Platform &m_platform;
};
