#pragma once

#include "Platform/Linux/X11/XConnection.h"

#include <array>

/// Which modifier, Escape or Caps Lock each key stands for by now: many users swap them. All other keys stand for
/// themselves, as `KeyMap` knows them.
class XMeantKeys
{
public:
    XMeantKeys();

    void read(const XConnection &x);
    quint8 meant(quint8 xKey) const { return m_meant[xKey]; }
    /// The one to press for it.
    quint8 pressed(quint8 meant) const;
    /// There may be several.
    QList<quint8> allPressed(quint8 meant) const;

private:
    std::array<quint8, 256> m_meant;
};
