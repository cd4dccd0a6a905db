#pragma once

#include "Dictation/PressToTypeLocalInsert.h"

enum class DictationInAppFinish { Blocked, TutorialField, CopyOnly, HudDraft, IslandChat, OwnField, OtherApp };
enum class WantPaste { No, Yes };

namespace DictationFinishRouting {

inline DictationInAppFinish inAppRoute(std::optional<PressToTypeLocalInsert> localInsert, WantPaste wantPaste)
{
    using enum DictationInAppFinish;
    if (localInsert == PressToTypeLocalInsert::Blocked)
        return Blocked;
    if (localInsert == PressToTypeLocalInsert::TutorialField)
        return TutorialField;
    if (wantPaste == WantPaste::No)
        return CopyOnly;
    if (!localInsert)
        return OtherApp;
    if (localInsert == PressToTypeLocalInsert::OwnField)
        return OwnField;
    return localInsert == PressToTypeLocalInsert::HudDraft ? HudDraft : IslandChat;
}

} // namespace DictationFinishRouting
