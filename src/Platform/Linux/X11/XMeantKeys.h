#pragma once

#include "Platform/Linux/X11/XConnection.h"

#include <array>
#include <atomic>
#include <memory>

/// Which letter, modifier, Escape or Caps Lock each key stands for by now: layouts differ, and many users swap keys. All
/// others stand for themselves, as `KeyMap` knows them. Safe from any thread.
class XMeantKeys
{
public:
    XMeantKeys();

    void read(const XConnection &x);
    quint8 meant(quint8 xKey) const { return (*m_table.load())[xKey]; }
    /// The one to press for it.
    quint8 pressed(quint8 meant) const;
    /// There may be several.
    QList<quint8> allPressed(quint8 meant) const;

private:
    using Table = std::array<quint8, 256>;

    std::atomic<std::shared_ptr<const Table>> m_table; ///< replaced whole: a terminal's thread may be reading it
};
