#include "Dictation/Talk/DictationLearning.h"

#include "Platform/Text.h"

bool DictationLearning::shouldConfirmTalk(const QString &text, ConfirmSettings settings)
{
    if (!settings.confirmSetting || !settings.cleanupApplied || !settings.softSkipConfirm)
        return settings.confirmSetting;
    const qsizetype words = text.simplified().count(u' ') + 1;
    return Text::isLongerThan(text.trimmed(), 36) || words >= 6
        || Text::containsAny(text, {u"?", u"!", u",", u";", u"…", u"..."});
}
