#pragma once

#include "Island/Chat/ChatSection.h"

/// Lines that take the place of others in a text on screen. Those around them need no new layout.
struct ChatEdit
{
    qsizetype first = 0;
    qsizetype removed = 0;
    QList<ChatLine> lines;

    /// The next step on the way. One is enough, unless many lines stay between two changes, as they do when a reply gets
    /// its last words and a digest above it: then this is the lower change. The first line is never moved.
    static ChatEdit towards(const QList<ChatLine> &wanted, const QList<ChatLine> &shown);
};
