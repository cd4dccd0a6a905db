#pragma once

#include "Settings/SettingsChoices.h"

#include <QList>

/// How the island's outline glows while the user or the assistant speaks, or the assistant thinks.
namespace VoiceGlowPolicy {

struct Activity
{
    double micLevel = 0;
    double speechLevel = 0;
    bool userActive = false;
    bool herActive = false; ///< the assistant speaks
    bool thinking = false;
};

/// The levels to show. In silence, the level of an active side rises and falls as in breathing.
struct Levels
{
    double mic = 0;
    double speech = 0;

    double loudest() const { return std::max(mic, speech); }
};

enum class Voice { User, Assistant };

/// One blurred line along the outline.
struct Stroke
{
    Voice voice;
    double width;
    double blur;
    double opacity;

    /// The stroke's opacity at that distance from the outline.
    double opacityAt(double distance) const;
};

Levels levels(const Activity &activity, double seconds);
bool isPaused(const Activity &activity);

/// In radians a second.
double tempo(BrillhavenSettings::VoiceMeterStyle style, Levels levels);
double intensity(BrillhavenSettings::VoiceMeterStyle style, const Activity &activity, Levels levels, double phase);

/// The lowest first.
QList<Stroke> strokes(Levels levels, double intensity);

} // namespace VoiceGlowPolicy
