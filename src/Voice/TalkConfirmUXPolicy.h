#pragma once

#include <QString>

namespace TalkConfirmUXPolicy {

/// Whether the text belongs to the review of a spoken line, and so must not be shown as a status.
inline bool isForbiddenTalkConfirmChrome(QStringView text)
{
    return text.trimmed() == u"Edit · ↵ send to Vessa · esc cancel"
        || text.contains(u"review before send", Qt::CaseInsensitive);
}

} // namespace TalkConfirmUXPolicy
