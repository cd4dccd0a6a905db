#pragma once

#include "Island/Chat/ChatSection.h"

/// Lines that replace others in a text on screen, so that the lines around them need no new layout.
struct ChatEdit
{
    qsizetype first = 0;
    qsizetype removed = 0;
    QList<ChatLine> lines;

    /// The next step from `shown` to `wanted`. One step is enough, unless many lines stay between two changes, as when
    /// a reply gets its last words and a digest above it: the lower change then comes first. The first line is never
    /// moved.
    static ChatEdit towards(const QList<ChatLine> &wanted, const QList<ChatLine> &shown);
};
