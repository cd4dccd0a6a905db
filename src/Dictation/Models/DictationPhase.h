#pragma once

enum class DictationPhase { Idle, Recording, Transcribing, Articulating };

/// The key is up, and the text is not there yet.
inline bool isWorkingOnText(DictationPhase phase)
{
    return phase == DictationPhase::Transcribing || phase == DictationPhase::Articulating;
}
