/*
 * Fetches a selection by having its owner write it into a property of a hidden window. A listener
 * on the connection turns the server's events into two flags, and waitFor() dispatches events
 * until the flag it is given is set or time runs out. read() builds on this and on takeProperty(),
 * and types() is a read() of the list of formats.
 */
#include "Platform/Linux/X11/XSelectionReader.h"

#include <QDeadlineTimer>

#include <cstring>

#include <poll.h>

using namespace Qt::StringLiterals;

XSelectionReader::XSelectionReader(XConnection &x, xcb_atom_t selection)
    : m_x(x), m_selection(selection), m_window(x.createHiddenWindow()), m_property(x.atom("BRILLHAVEN_SELECTION"))
{
    m_x.listen(&m_listening, [this](const xcb_generic_event_t &event) {
        // The top bit marks events sent by another client, as the answer of a selection's owner
        // is, so it is masked out.
        const int kind = event.response_type & 0x7f;
        if (kind == XCB_SELECTION_NOTIFY)
            m_isAnswered = true;
        // Taking the property deletes it, which is reported as well and must not pass for a new
        // piece.
        if (kind == XCB_PROPERTY_NOTIFY
            && reinterpret_cast<const xcb_property_notify_event_t &>(event).state == XCB_PROPERTY_NEW_VALUE)
            m_hasNewValue = true;
    });
}

bool XSelectionReader::hasOwner() const
{
    const auto found = m_x.reply(xcb_get_selection_owner_reply, xcb_get_selection_owner(m_x.xcb(), m_selection));
    return found && found->owner != XCB_NONE;
}

std::optional<QStringList> XSelectionReader::types(std::chrono::milliseconds limit)
{
    const auto bytes = read(u"TARGETS"_s, limit);
    if (!bytes)
        return {};
    QStringList names;
    // The answer is a row of atoms of four bytes each. An incomplete one at the end is ignored: 10
    // bytes give two atoms.
    for (qsizetype at = 0; at + 4 <= bytes->size(); at += 4) {
        xcb_atom_t atom = XCB_NONE;
        std::memcpy(&atom, bytes->constData() + at, 4);
        if (const auto name = m_x.reply(xcb_get_atom_name_reply, xcb_get_atom_name(m_x.xcb(), atom)))
            names << QString::fromUtf8(xcb_get_atom_name_name(name.get()), name->name_len);
    }
    names.removeDuplicates();
    return names;
}

std::optional<QByteArray> XSelectionReader::read(const QString &type, std::chrono::milliseconds limit)
{
    xcb_convert_selection(m_x.xcb(), m_window, m_selection, m_x.atom(type.toStdString()), m_property, XCB_CURRENT_TIME);
    if (!waitFor(m_isAnswered, limit))
        return {};
    // Writing the first answer has set this flag too. It is cleared before the property is taken,
    // since the deletion is what tells the owner to send the first piece.
    m_hasNewValue = false;
    const auto [form, bytes] = takeProperty();
    if (form != m_x.atom("INCR"))
        return bytes;

    QByteArray whole; // large content comes in pieces, and an empty one ends it
    // The limit starts afresh for each piece, so the whole may take longer. If one fails to come,
    // those before it are dropped rather than returned as if complete.
    while (waitFor(m_hasNewValue, limit)) {
        const QByteArray piece = takeProperty().second;
        if (piece.isEmpty())
            return whole;
        whole += piece;
    }
    return {};
}

bool XSelectionReader::waitFor(bool &happened, std::chrono::milliseconds limit)
{
    const QDeadlineTimer end(limit);
    for (m_x.catchUp(); !happened && !end.hasExpired() && m_x.isOpen(); m_x.catchUp()) {
        pollfd line{.fd = xcb_get_file_descriptor(m_x.xcb()), .events = POLLIN};
        ::poll(&line, 1, 20);
    }
    // The flag decides, not the clock, so an event found by the last catchUp() still counts.
    // Resetting it readies it for the next wait.
    return std::exchange(happened, false);
}

std::pair<xcb_atom_t, QByteArray> XSelectionReader::takeProperty()
{
    const auto found = m_x.reply(
        xcb_get_property_reply,
        xcb_get_property(m_x.xcb(), true, m_window, m_property, XCB_GET_PROPERTY_TYPE_ANY, 0, UINT32_MAX / 8));
    if (!found)
        return {};
    return {found->type,
            QByteArray(static_cast<const char *>(xcb_get_property_value(found.get())),
                       xcb_get_property_value_length(found.get()))};
}
