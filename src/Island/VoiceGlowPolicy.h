#pragma once

#include "Settings/SettingsChoices.h"

#include <QList>

/// How the island's outline glows while somebody speaks or the assistant thinks.
namespace VoiceGlowPolicy {

struct Activity
{
    double micLevel = 0;
    double speechLevel = 0;
    bool userActive = false;
    bool herActive = false;
    bool thinking = false;
};

/// What is heard; in silence, an active side breathes.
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

    /// Its opacity that far from the outline.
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
