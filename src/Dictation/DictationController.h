#pragma once

#include "Platform/Published.h"

#include <QJsonObject>

/// Press-to-type dictation. It takes none yet, so it has no hotkey and none awaits approval.
class DictationController : public QObject
{
    Q_OBJECT
    PUBLISHED(bool, isAwaitingApproval, setIsAwaitingApproval)
    PUBLISHED(bool, notchExpanded, setNotchExpanded)
    PUBLISHED(QString, approvalDraft, setApprovalDraft)

public:
    static DictationController &shared();

    bool isRecording() const { return false; }
    bool isTranscribing() const { return false; }
    bool voiceIsolation() const { return false; }
    /// Milliseconds from the start of the last capture, by mark.
    QJsonObject captureStartupTimings() const { return {}; }

    void rebindHotkey() {}
    void noteOverlayContentChanged() {}
    /// Ends the review, unless its draft is blank.
    Q_INVOKABLE void confirmApproval();
};
