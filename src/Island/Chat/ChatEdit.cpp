/*
 * Compares two lists of lines from both ends and returns what differs between as one replacement.
 */
#include "Island/Chat/ChatEdit.h"

constexpr qsizetype fewLines = 8;

ChatEdit ChatEdit::towards(const QList<ChatLine> &wanted, const QList<ChatLine> &shown)
{
    auto [from, wantedFrom] = std::ranges::mismatch(shown, wanted);
    auto to = shown.cend(), wantedTo = wanted.cend();
    // Keeps the backward pass out of the common start: from [a, a] to [a], one line is removed.
    const qsizetype firstMovable = std::max<qsizetype>(from - shown.cbegin(), 1);
    while (std::min(to - shown.cbegin(), wantedTo - wanted.cbegin()) > firstMovable && to[-1] == wantedTo[-1]) {
        --to;
        --wantedTo;
    }

    if (to - from > fewLines) {
        const auto middle = from + (to - from) / 2;
        // The last match, since a digest above may quote the same line.
        if (const auto kept = std::find_end(wantedFrom, wantedTo, middle, middle + 1); kept != wantedTo) {
            // Lines that match from the middle on are kept, and the edit starts below them.
            const auto lower = std::mismatch(middle, to, kept, wantedTo);
            if (lower != std::pair(to, wantedTo))
                std::tie(from, wantedFrom) = lower;
        }
    }
    return {from - shown.cbegin(), to - from, {wantedFrom, wantedTo}};
}
