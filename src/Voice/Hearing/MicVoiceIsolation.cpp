/*
 * Opens the system's microphone mode picker on the first call and returns early on later ones.
 */
#include "Voice/Hearing/MicVoiceIsolation.h"

#include "Platform/Facilities/Microphone.h"
#include "Platform/Platform.h"

void MicVoiceIsolation::promptMicModeIfNeeded()
{
    constexpr QStringView didPrompt = u"bh.dictation.didPromptMicMode";
    const Platform &platform = Platform::current();
    PreferenceStore &store = platform.preferences->standard();
    if (store.truth(didPrompt).value_or(false))
        return;
    // Stored before the picker opens, so closing it without a choice still counts.
    store.set(didPrompt, true);
    platform.microphone->showModePicker([](const QString &) {});
}
