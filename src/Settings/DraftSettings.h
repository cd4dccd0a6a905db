#pragma once

#include "Settings/Setting.h"

namespace BrillhavenSettings {

/// What was typed and not sent. It is there again after a restart.
struct DraftSetting : TextSetting
{
    void set(const QString &draft) const
    {
        if (draft != (*this)())
            TextSetting::set(draft);
    }
};

inline constexpr DraftSetting chatDraft{{u"brillhaven.chatDraft"}};
inline constexpr DraftSetting hudDraft{{u"brillhaven.hudDraft"}};

} // namespace BrillhavenSettings
