/*
 * Plays the owner of X11's selections for the length of a paste, then puts the earlier contents
 * back. The constructor waits for its turn and starts to collect requests, `take` saves what the
 * selections hold and claims them, `serve` answers the reading program, and the destructor
 * restores. Requests gather in `m_requests` until `takeRequests` is polled. Each one taken out
 * gets an answer, if only a refusal, since the asking program waits for it.
 */
#include "Platform/Linux/Terminals/SelectionOffer.h"

using namespace std::chrono_literals;

// Bounds a whole `serve`, however often the program keeps asking.
constexpr auto fetchTime = 2s;

// Held through `m_turn`, the first member, so it is locked before the others are set up and
// released after they are gone.
static std::mutex oneAtATime;

SelectionOffer::SelectionOffer(XConnection &x, Pasteboard &pasteboard, MainThread mainThread,
                               const QList<Pasteboard::Board> &boards)
    : m_turn(oneAtATime),
      m_x(x),
      m_pasteboard(pasteboard),
      m_mainThread(std::move(mainThread)),
      m_window(x.createHiddenWindow()),
      m_targets(x.atom("TARGETS")),
      m_textTypes{x.atom("UTF8_STRING"), x.atom("text/plain;charset=utf-8")},
      // Konsole pastes the clipboard on Shift+Insert, the others what is selected.
      m_selections{{Pasteboard::Board::General, x.atom("CLIPBOARD")}, {Pasteboard::Board::Selection, XCB_ATOM_PRIMARY}}
{
    m_selections.removeIf([&](const Selection &selection) { return !boards.contains(selection.board); });
    // The top bit only marks events that another client sent through the server, so it is masked
    // off before the comparison.
    m_x.listen(&m_listening, [this](const xcb_generic_event_t &event) {
        if ((event.response_type & 0x7f) == XCB_SELECTION_REQUEST)
            m_requests << reinterpret_cast<const xcb_selection_request_event_t &>(event);
    });
}

SelectionOffer::~SelectionOffer()
{
    for (const Selection &selection : m_selections)
        giveBack(selection);
    xcb_destroy_window(m_x.xcb(), m_window); // empties the selections that this still owns
    // Whoever asked at the last moment gets an answer instead of waiting in vain.
    for (const auto &request : takeRequests())
        answer(request, {});
}

bool SelectionOffer::take()
{
    // Has to come before the claim: afterwards the selections lead to this window, and the earlier
    // contents are out of reach.
    for (Selection &selection : m_selections)
        selection.before = PasteboardSnapshot::capture(m_pasteboard, selection.board);
    // A clipboard that can't be read, as its program hangs, could not be given back, so it isn't taken. The other
    // selection may be: what the user has selected is still there to see.
    m_selections.removeIf([](const Selection &selection) {
        return selection.board == Pasteboard::Board::General && !selection.before.isComplete;
    });
    if (m_selections.isEmpty())
        return false;
    for (const Selection &selection : m_selections)
        xcb_set_selection_owner(m_x.xcb(), m_window, selection.name, XCB_CURRENT_TIME);
    // Asking for the owner is a round trip, which also sends the claims above. Another program may
    // have claimed a selection in between.
    return std::ranges::all_of(m_selections, [this](const Selection &selection) { return owns(selection); });
}

// Looks at the first item only. Before `take`, or if the clipboard was left out as unreadable,
// there is nothing to compare and the answer is false.
bool SelectionOffer::clipboardHeld(const QByteArray &text) const
{
    const Pasteboard::Representation plain{QStringLiteral("text/plain"), text};
    return std::ranges::any_of(m_selections, [&](const Selection &selection) {
        return selection.board == Pasteboard::Board::General
            && selection.before.items.value(0).representations.contains(plain);
    });
}

bool SelectionOffer::serve(const QByteArray &text, xcb_window_t window, const std::function<bool()> &mayHandOver,
                           std::chrono::milliseconds quietTime, const std::stop_token &arrived)
{
    const int reader = m_x.connectedProcess(window);
    std::optional<bool> isAllowed;
    // Without limit until the first fetch, so that a slow program has the whole `fetchTime` to
    // begin.
    QDeadlineTimer quiet(QDeadlineTimer::Forever);
    holdsWithin(fetchTime, [&] {
        for (const auto &request : takeRequests()) {
            const bool isFetch =
                m_textTypes.contains(request.target) && m_x.connectedProcess(request.requestor) == reader;
            // Decided once: a program that fetches both text types gets the same decision twice.
            if (isFetch && !isAllowed)
                isAllowed = mayHandOver();
            // A request for the list of types gets that list in any case, but is no fetch: it
            // neither calls `mayHandOver` nor starts the quiet time. Other programs that ask for
            // the text are refused.
            answer(request, isFetch && *isAllowed ? std::optional(text) : std::nullopt);
            if (isFetch)
                quiet.setRemainingTime(quietTime);
        }
        return quiet.hasExpired() || arrived.stop_requested();
    });
    // False both if nobody fetched and if handing over was refused.
    return isAllowed.value_or(false);
}

bool SelectionOffer::owns(const Selection &selection) const
{
    const auto found = m_x.reply(xcb_get_selection_owner_reply, xcb_get_selection_owner(m_x.xcb(), selection.name));
    return found && found->owner == m_window;
}

// `restore` takes its arguments by value and captures nothing, as the coroutine may still run
// after `ask` has given up. The loop goes by the owner and not by the answer of `ask`: once Qt, or
// a program where the user has copied something, owns the selection, it ends.
void SelectionOffer::giveBack(const Selection &selection)
{
    const auto restore = [](Selection selection, Pasteboard *pasteboard) -> QCoro::Task<bool> {
        co_return selection.before.restore(*pasteboard, selection.board);
    };
    // Brillhaven's own text fields ask meanwhile what there is to paste, and hold the main thread until they know.
    const auto refuseAll = [this] {
        for (const auto &request : takeRequests())
            answer(request, {});
    };
    // The X server ignores Qt until Qt has seen a time later than that of `take`.
    for (int tries = 0; tries < 3 && !selection.before.items.isEmpty() && owns(selection); ++tries)
        m_mainThread.ask(std::bind(restore, selection, &m_pasteboard), refuseAll);
}

QList<xcb_selection_request_event_t> SelectionOffer::takeRequests()
{
    // The pending events must be fetched first; the exchange then hands out each request just
    // once.
    m_x.catchUp();
    return std::exchange(m_requests, {});
}

void SelectionOffer::answer(const xcb_selection_request_event_t &request, const std::optional<QByteArray> &text)
{
    // Old clients name no property; by X11's conventions the target then serves as its name.
    xcb_atom_t place = request.property == XCB_NONE ? request.target : request.property;
    if (request.target == m_targets) {
        const QList<xcb_atom_t> types = QList{m_targets} + m_textTypes;
        xcb_change_property(m_x.xcb(), XCB_PROP_MODE_REPLACE, request.requestor, place, XCB_ATOM_ATOM, 32,
                            uint32_t(types.size()), types.data());
    } else if (text) {
        xcb_change_property(m_x.xcb(), XCB_PROP_MODE_REPLACE, request.requestor, place, request.target, 8,
                            uint32_t(text->size()), text->data());
    } else {
        // A notice without a property tells the asking program that it is refused.
        place = XCB_NONE;
    }
    const struct
    {
        xcb_selection_notify_event_t event;
        char rest[32 - sizeof event] = {}; // the server takes 32 bytes
    } notice{{.response_type = XCB_SELECTION_NOTIFY,
              .time = request.time,
              .requestor = request.requestor,
              .selection = request.selection,
              .target = request.target,
              .property = place}};
    xcb_send_event(m_x.xcb(), false, request.requestor, XCB_EVENT_MASK_NO_EVENT,
                   reinterpret_cast<const char *>(&notice));
    // Nothing here waits for a reply, so unflushed the answer could stay in the buffer.
    xcb_flush(m_x.xcb());
}
