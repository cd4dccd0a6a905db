#pragma once

#include "Platform/Facilities/PasteboardSnapshot.h"
#include "Platform/Linux/Terminals/MainThread.h"
#include "Platform/Linux/X11/XConnection.h"

#include <mutex>

/// Puts a text into X11's clipboard and selection while one program pastes it. No other program gets the text, nor does
/// a clipboard's history. When this ends, both hold what they held before, unless the user has copied something since.
/// There is one offer at a time: a second one would take the first one's text for the user's, and restore that.
class SelectionOffer
{
public:
    SelectionOffer(XConnection &x, Pasteboard &pasteboard, MainThread mainThread,
                   const QList<Pasteboard::Board> &boards = {Pasteboard::Board::General, Pasteboard::Board::Selection});
    ~SelectionOffer();

    /// False, with nothing changed, if what the selections hold could not be restored.
    [[nodiscard]] bool take();
    /// Whether the clipboard held this text when it was taken.
    bool clipboardHeld(const QByteArray &text) const;
    /// Waits for the program of `window` to ask. True if it got the text, which `mayHandOver` decides at that moment.
    /// A program may ask more than once: the offer stands until it has not asked for `quietTime`, or until
    /// the text has `arrived`.
    bool serve(const QByteArray &text, xcb_window_t window, const std::function<bool()> &mayHandOver,
               std::chrono::milliseconds quietTime = std::chrono::milliseconds(50),
               const std::stop_token &arrived = {});

private:
    struct Selection
    {
        Pasteboard::Board board;
        xcb_atom_t name;
        PasteboardSnapshot before = {};
    };
    bool owns(const Selection &selection) const;
    void giveBack(const Selection &selection);
    QList<xcb_selection_request_event_t> takeRequests();
    void answer(const xcb_selection_request_event_t &request, const std::optional<QByteArray> &text);

    const std::unique_lock<std::mutex> m_turn;
    XConnection &m_x;
    Pasteboard &m_pasteboard;
    const MainThread m_mainThread;
    const xcb_window_t m_window;
    const xcb_atom_t m_targets;
    const QList<xcb_atom_t> m_textTypes;
    QList<Selection> m_selections;
    QList<xcb_selection_request_event_t> m_requests;
    QObject m_listening;
};
