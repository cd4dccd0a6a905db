#pragma once

#include "Dictation/Models/DictationPhase.h"
#include "Dictation/Models/OverlayPosition.h"
#include "Platform/Facilities/Screens.h"

/// What the dictation's overlay says, how large it is and where it stands.
namespace OverlayPolicy {

inline constexpr double idleBulgeWidth = 300;

struct Content
{
    DictationPhase phase = DictationPhase::Idle;
    QString statusText = {};
    QString livePreview = {};
    QString talkPreview = {};
    bool talkPreviewActive = false;
    std::optional<QString> approvalDraft = {}; ///< while a review is open
};

enum class Pip { Idle, Recording, Busy, Success };

QString displayLine(const Content &content);
Pip pip(const Content &content);
double height(const Content &content);

struct Island
{
    Frame visual = {};
    Frame panel = {};
};

Frame frame(double height, OverlayPosition position, const Screen &screen, const Island &island);

} // namespace OverlayPolicy
