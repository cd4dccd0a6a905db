#pragma once

#include "Platform/Linux/X11/XConnection.h"

#include <array>
#include <atomic>
#include <memory>

/// Which letter or modifier each key stands for at present, Escape and Caps Lock included: layouts differ, and many
/// users swap keys. All other keys stand for themselves, as `KeyMap` knows them. Safe from any thread.
class XMeantKeys
{
public:
    XMeantKeys();

    void read(const XConnection &x);
    quint8 meant(quint8 xKey) const { return (*m_table.load())[xKey]; }
    /// The key to press for the one that is meant.
    quint8 pressed(quint8 meant) const;
    /// All keys that stand for it.
    QList<quint8> allPressed(quint8 meant) const;

private:
    using Table = std::array<quint8, 256>;

    std::atomic<std::shared_ptr<const Table>> m_table; ///< replaced whole: a terminal's thread may be reading it
};
