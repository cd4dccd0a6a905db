#pragma once

#include "Platform/Linux/X11/XConnection.h"

#include <QStringList>

#include <chrono>
#include <optional>

/// Asks the program that owns a selection, such as the clipboard, for its content, and waits. The answer is none if it
/// doesn't come in time, and empty if the program refuses. `x` belongs to the calling thread.
class XSelectionReader
{
public:
    XSelectionReader(XConnection &x, xcb_atom_t selection);

    bool hasOwner() const;
    std::optional<QStringList> types(std::chrono::milliseconds limit);
    std::optional<QByteArray> read(const QString &type, std::chrono::milliseconds limit);

private:
    bool waitFor(bool &happened, std::chrono::milliseconds limit);
    std::pair<xcb_atom_t, QByteArray> takeProperty();

    XConnection &m_x;
    const xcb_atom_t m_selection;
    const xcb_window_t m_window;
    const xcb_atom_t m_property;
    bool m_isAnswered = false;
    bool m_hasNewValue = false;
    QObject m_listening;
};
