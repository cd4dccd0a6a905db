/*
 * Asks the X server questions and hands its events to listeners. Events reach `read` in three
 * ways: through the socket's notifier, the event dispatcher's signals and `catchUp`. The
 * constructor sets the root window only once all has succeeded, and `isOpen` relies on that. The
 * lookups wait for their replies, and take a failed one as zero, none or false.
 */
#include "Platform/Linux/X11/XConnection.h"

#include <QAbstractEventDispatcher>
#include <QPointer>
#include <QSocketNotifier>

#include <xcb/res.h>
#include <xcb/xinput.h>

struct XConnection::Listener
{
    QPointer<const QObject> context;
    std::function<void(const xcb_generic_event_t &)> handle;
};

XConnection::XConnection() : m_xcb(xcb_connect(nullptr, &m_screen))
{
    // `xcb_connect` returns an object even when it fails, so the error has to be asked for, and
    // the destructor may disconnect in either case.
    if (xcb_connection_has_error(m_xcb)
        || !xcb_ewmh_init_atoms_replies(&m_ewmh, xcb_ewmh_init_atoms(m_xcb, &m_ewmh), nullptr))
        return;
    m_root = m_ewmh.screens[m_screen]->root;

    // The thread needs its event dispatcher by now, as the connections below are made to it.
    m_notifier = new QSocketNotifier(xcb_get_file_descriptor(m_xcb), QSocketNotifier::Read, this);
    connect(m_notifier, &QSocketNotifier::activated, this, [this] { read(xcb_poll_for_event); });
    // Events that came in with the answer to a question don't wake the notifier.
    for (const auto turn : {&QAbstractEventDispatcher::aboutToBlock, &QAbstractEventDispatcher::awake})
        connect(QAbstractEventDispatcher::instance(), turn, this, [this] { read(xcb_poll_for_queued_event); });
}

XConnection::~XConnection()
{
    // The notifier exists only if the atoms were set up, so it also tells whether there is
    // anything to wipe. It must go before the disconnect closes the socket that it watches.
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
    // `false` makes the server create a name that it doesn't know yet, so the atom exists even if
    // no program has used it.
    const auto found = reply(xcb_intern_atom_reply, xcb_intern_atom(m_xcb, false, uint16_t(name.size()), name.data()));
    return found ? found->atom : xcb_atom_t(XCB_NONE);
}

int XConnection::connectedProcess(xcb_window_t window) const
{
    if (const auto *extension = xcb_get_extension_data(m_xcb, &xcb_res_id); !extension || !extension->present)
        return 0;
    const xcb_res_client_id_spec_t wanted{window, XCB_RES_CLIENT_ID_MASK_LOCAL_CLIENT_PID};
    const auto found = reply(xcb_res_query_client_ids_reply, xcb_res_query_client_ids(m_xcb, 1, &wanted));
    // The reply may be valid and yet hold no entry, so the count is checked before the first value
    // is read.
    if (!found || found->num_ids == 0)
        return 0;
    return int(*xcb_res_client_id_value_value(xcb_res_query_client_ids_ids_iterator(found.get()).data));
}

// Climbs with one question to the server for each step. The root is left out, and a window that is
// gone still stands in the list, as its last entry. No window gives an empty list.
QList<xcb_window_t> XConnection::withParents(xcb_window_t window) const
{
    QList<xcb_window_t> family;
    while (window != XCB_NONE && window != m_root) {
        family << window;
        const auto tree = reply(xcb_query_tree_reply, xcb_query_tree(m_xcb, window));
        window = tree ? tree->parent : xcb_window_t(XCB_NONE);
    }
    return family;
}

xcb_window_t XConnection::focus() const
{
    const auto found = reply(xcb_get_input_focus_reply, xcb_get_input_focus(m_xcb));
    return found ? found->focus : xcb_window_t(XCB_NONE);
}

bool XConnection::isInView(xcb_window_t window) const
{
    const auto found = reply(xcb_get_window_attributes_reply, xcb_get_window_attributes(m_xcb, window));
    return found && found->map_state == XCB_MAP_STATE_VIEWABLE;
}

xcb_window_t XConnection::createHiddenWindow() const
{
    const xcb_window_t window = xcb_generate_id(m_xcb);
    const uint32_t events = XCB_EVENT_MASK_PROPERTY_CHANGE;
    // A window for input only must have depth 0 and no border, and the server refuses a width or
    // height of 0.
    xcb_create_window(m_xcb, 0, window, m_root, 0, 0, 1, 1, 0, XCB_WINDOW_CLASS_INPUT_ONLY, XCB_COPY_FROM_PARENT,
                      XCB_CW_EVENT_MASK, &events);
    return window;
}

/// The server reports a finger as a mouse button only to the window beneath it. Here it counts as the left button
/// everywhere.
static void readTouchAsClick(xcb_generic_event_t &event)
{
    auto &raw = reinterpret_cast<xcb_input_raw_button_press_event_t &>(event);
    const bool isPress = raw.event_type == XCB_INPUT_RAW_TOUCH_BEGIN;
    if ((event.response_type & 0x7f) != XCB_GE_GENERIC || (!isPress && raw.event_type != XCB_INPUT_RAW_TOUCH_END))
        return;
    // Changed in place, so that listeners need to know only buttons. The detail of a touch is a
    // number of its own, which would otherwise be read as a button.
    raw.event_type = isPress ? XCB_INPUT_RAW_BUTTON_PRESS : XCB_INPUT_RAW_BUTTON_RELEASE;
    raw.detail = XCB_BUTTON_INDEX_1;
}

std::optional<quint8> XConnection::selectRawEvents(uint32_t mask) const
{
    const auto *input = isOpen() ? xcb_get_extension_data(m_xcb, &xcb_input_id) : nullptr;
    if (!input || !input->present)
        return {};
    // Touches must be asked for as well, or there would be none to turn into clicks.
    if (mask & XCB_INPUT_XI_EVENT_MASK_RAW_BUTTON_PRESS)
        mask |= XCB_INPUT_XI_EVENT_MASK_RAW_TOUCH_BEGIN;
    if (mask & XCB_INPUT_XI_EVENT_MASK_RAW_BUTTON_RELEASE)
        mask |= XCB_INPUT_XI_EVENT_MASK_RAW_TOUCH_END;
    // Below version 2.1 the events stop while another program grabs the keyboard.
    xcb_discard_reply(m_xcb, xcb_input_xi_query_version(m_xcb, 2, 2).sequence);
    // The server expects the mask right behind its head, whose 1 is the length of the mask in
    // 32-bit words.
    const struct
    {
        xcb_input_event_mask_t head;
        uint32_t events;
    } wanted{{XCB_INPUT_DEVICE_ALL_MASTER, 1}, mask};
    xcb_input_xi_select_events(m_xcb, m_root, 1, &wanted.head);
    return input->major_opcode;
}

// Listeners whose context has gone are removed only here; until then `read` skips them.
void XConnection::listen(const QObject *context, std::function<void(const xcb_generic_event_t &)> handle)
{
    std::erase_if(m_listeners, [](const Listener &listener) { return !listener.context; });
    m_listeners.push_back({context, std::move(handle)});
}

void XConnection::catchUp()
{
    // By the time the answer is here, xcb has queued the events that came before it, so the queue
    // is enough and the socket needn't be read.
    if (reply(xcb_get_input_focus_reply, xcb_get_input_focus(m_xcb))) // the events come before any answer
        read(xcb_poll_for_queued_event);
}

void XConnection::read(xcb_generic_event_t *(*next)(xcb_connection_t *))
{
    xcb_flush(m_xcb);
    while (const XReply<xcb_generic_event_t> event{next(m_xcb)}) {
        readTouchAsClick(*event);
        // The copies watch their contexts too, so one that an earlier handler deletes is skipped
        // in the same round.
        for (const Listener &listener : std::vector(m_listeners)) // a listener may add another
            if (listener.context)
                listener.handle(*event);
        // Sends what the handlers have asked for before the next event is taken.
        xcb_flush(m_xcb);
    }
    if (!isOpen())
        m_notifier->setEnabled(false); // a closed socket is readable for ever
}
