#pragma once

#include "Settings/SettingsChoices.h"

/// The voice session that serves the talk key.
enum class ActiveVoiceBackend { LocalPTT, RealtimeS2S, Rivudero };

namespace ActiveVoiceBackends {

constexpr ActiveVoiceBackend resolve(BrillhavenSettings::RivuderoEngine engine, bool realtimeReady)
{
    if (isLocalPTT(engine))
        return ActiveVoiceBackend::LocalPTT;
    return realtimeReady ? ActiveVoiceBackend::RealtimeS2S : ActiveVoiceBackend::Rivudero;
}

} // namespace ActiveVoiceBackends
