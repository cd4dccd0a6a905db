#pragma once

#include "Platform/Facilities/Pasteboard.h"

/// What the user has copied, while the clipboard serves Brillhaven for a paste.
struct PasteboardSnapshot
{
    using Item = Pasteboard::Item;

    QList<Item> items;
    bool isComplete = true; ///< false if the clipboard could not be read: restoring would then empty it

    /// Never on the main thread.
    static PasteboardSnapshot capture(const Pasteboard &pasteboard,
                                      Pasteboard::Board board = Pasteboard::Board::General)
    {
        const auto found = pasteboard.items(board);
        return {found.value_or(QList<Item>()), found.has_value()};
    }

    /// False if the pasteboard refused the items. Main thread only.
    bool restore(Pasteboard &pasteboard, Pasteboard::Board board = Pasteboard::Board::General) const
    {
        return pasteboard.write(items, board) || items.isEmpty();
    }
};
