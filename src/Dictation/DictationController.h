#pragma once

#include "Platform/Published.h"

/// Press-to-type dictation. It takes none yet, so it has no hotkey and none awaits approval.
class DictationController : public QObject
{
    Q_OBJECT
    PUBLISHED(bool, isAwaitingApproval, setIsAwaitingApproval)
    PUBLISHED(bool, notchExpanded, setNotchExpanded)

public:
    static DictationController &shared();

    void rebindHotkey() {}
    void noteOverlayContentChanged() {}
};
