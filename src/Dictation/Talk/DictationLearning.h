#pragma once

#include <QString>

namespace DictationLearning {

struct ConfirmSettings
{
    bool confirmSetting;
    bool cleanupApplied;
    bool softSkipConfirm;
};

/// Whether a spoken turn is shown before it is sent. A soft skip lets a few plain words pass.
bool shouldConfirmTalk(const QString &text, ConfirmSettings settings);

} // namespace DictationLearning
