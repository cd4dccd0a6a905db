/*
 * Holds a connection to the X server and hands its events to listeners from Qt's event loop.
 * Events reach read() in three ways: from the socket, from xcb's queue around each sleep of the
 * loop, and through catchUp() for callers that can't wait for the loop.
 */
#include "Platform/Linux/XConnection.h"

#include <QAbstractEventDispatcher>
#include <QPointer>
#include <QSocketNotifier>

struct XConnection::Listener
{
    QPointer<const QObject> context;
    std::function<void(const xcb_generic_event_t &)> handle;
};

XConnection::XConnection() : m_xcb(xcb_connect(nullptr, &m_screen))
{
    if (xcb_connection_has_error(m_xcb)
        || !xcb_ewmh_init_atoms_replies(&m_ewmh, xcb_ewmh_init_atoms(m_xcb, &m_ewmh), nullptr))
        return;
    // Set only after both steps above have worked; isOpen() goes by it.
    m_root = m_ewmh.screens[m_screen]->root;

    m_notifier = new QSocketNotifier(xcb_get_file_descriptor(m_xcb), QSocketNotifier::Read, this);
    connect(m_notifier, &QSocketNotifier::activated, this, [this] { read(xcb_poll_for_event); });
    // Events that came in with the answer to a question don't wake the notifier.
    for (const auto turn : {&QAbstractEventDispatcher::aboutToBlock, &QAbstractEventDispatcher::awake})
        connect(QAbstractEventDispatcher::instance(), turn, this, [this] { read(xcb_poll_for_queued_event); });
}

XConnection::~XConnection()
{
    // The notifier exists only if the atoms were set up, so it also tells whether there is
    // something to wipe. It has to go before its socket is closed.
    if (m_notifier) {
        delete m_notifier;
        xcb_ewmh_connection_wipe(&m_ewmh);
    }
    xcb_disconnect(m_xcb);
}

bool XConnection::isOpen() const
{
    return m_root != XCB_NONE && !xcb_connection_has_error(m_xcb);
}

xcb_atom_t XConnection::atom(std::string_view name) const
{
    const auto found = reply(xcb_intern_atom_reply, xcb_intern_atom(m_xcb, false, uint16_t(name.size()), name.data()));
    return found ? found->atom : xcb_atom_t(XCB_NONE);
}

// A listener lasts as long as its context. Those whose context is gone are cleared out here, and
// read() skips them until then.
void XConnection::listen(const QObject *context, std::function<void(const xcb_generic_event_t &)> handle)
{
    std::erase_if(m_listeners, [](const Listener &listener) { return !listener.context; });
    m_listeners.push_back({context, std::move(handle)});
}

void XConnection::catchUp()
{
    if (reply(xcb_get_input_focus_reply, xcb_get_input_focus(m_xcb))) // any question: its answer comes after them
        read(xcb_poll_for_queued_event);
}

void XConnection::read(xcb_generic_event_t *(*next)(xcb_connection_t *))
{
    // Requests that expect no answer may still be in xcb's buffer, and would stay there while the
    // loop sleeps.
    xcb_flush(m_xcb);
    while (const XReply<xcb_generic_event_t> event{next(m_xcb)}) {
        for (const Listener &listener : std::vector(m_listeners)) // a listener may add another
            if (listener.context)
                listener.handle(*event);
        xcb_flush(m_xcb);
    }
    if (!isOpen())
        m_notifier->setEnabled(false); // a closed socket is readable for ever
}
