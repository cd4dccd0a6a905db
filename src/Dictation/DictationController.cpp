#include "Dictation/DictationController.h"

#include "Platform/Platform.h"

DictationController &DictationController::shared()
{
    return Platform::current().shared<DictationController>();
}

void DictationController::confirmApproval()
{
    if (!isAwaitingApproval() || approvalDraft().trimmed().isEmpty())
        return;
    setIsAwaitingApproval(false);
    setApprovalDraft({});
}

#include "moc_DictationController.cpp"
