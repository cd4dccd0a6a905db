/*
 * Turns the levels of microphone and speech into the blurred strokes of a glow. `levels` puts a
 * slow sine in place of near silence on an active side, and `tempo`, `intensity` and `strokes`
 * take its result. Nothing is stored here: the caller passes in the seconds and the phase.
 */
#include "Island/VoiceGlowPolicy.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using BrillhavenSettings::VoiceMeterStyle;

namespace {

constexpr double silence = 0.02;

// `gain` and `base` make the tempo from the loudness, `amplitude` and `offset` the swing of the
// intensity. The last two add up to 1 in every style, so the pulse peaks at 1 and only dims from
// there.
struct Pulse
{
    double gain, base, amplitude, offset;
};

Pulse pulseOf(VoiceMeterStyle style)
{
    switch (style) {
    case VoiceMeterStyle::Bars: return {2.6, 2.4, 0.12, 0.88};
    case VoiceMeterStyle::Rings: return {1.6, 1.5, 0.08, 0.92};
    case VoiceMeterStyle::Orb: return {1.3, 1.2, 0.06, 0.94};
    case VoiceMeterStyle::Waves: break;
    }
    return {2.2, 2.0, 0.10, 0.90};
}

bool isAnySideActive(const VoiceGlowPolicy::Activity &activity)
{
    return activity.userActive || activity.herActive || activity.thinking;
}

} // namespace

double VoiceGlowPolicy::Stroke::opacityAt(double distance) const
{
    const double spread = blur / 2 * std::numbers::sqrt2; // the blur's radius is two standard deviations
    // The difference of the two error functions is the share of the Gaussian blur that falls on
    // the line's width, which is greatest at distance 0.
    return opacity * (std::erf((distance + width / 2) / spread) - std::erf((distance - width / 2) / spread)) / 2;
}

VoiceGlowPolicy::Levels VoiceGlowPolicy::levels(const Activity &activity, double seconds)
{
    Levels heard;
    if (activity.micLevel > silence)
        heard.mic = std::min(activity.micLevel, 1.0);
    else if (activity.userActive)
        heard.mic = 0.08 + 0.03 * std::sin(2.2 * seconds);

    if (activity.speechLevel > silence)
        heard.speech = std::min(activity.speechLevel, 1.0);
    else if (activity.herActive)
        heard.speech = 0.12 + 0.04 * std::sin(2.5 * seconds);
    else if (activity.thinking)
        heard.speech = 0.05 + 0.02 * std::sin(1.4 * seconds);
    return heard;
}

bool VoiceGlowPolicy::isPaused(const Activity &activity)
{
    return !isAnySideActive(activity) && std::max(activity.micLevel, activity.speechLevel) < 0.03;
}

double VoiceGlowPolicy::tempo(VoiceMeterStyle style, Levels levels)
{
    const Pulse pulse = pulseOf(style);
    return pulse.gain * levels.loudest() + pulse.base;
}

double VoiceGlowPolicy::intensity(VoiceMeterStyle style, const Activity &activity, Levels levels, double phase)
{
    const Pulse pulse = pulseOf(style);
    // With Bars and a loudness of 0.1, the product swings between 0.38 and 0.5, so the floor of
    // 0.4 cuts off the troughs while a side is active.
    return std::max((0.5 * levels.loudest() + 0.45) * (pulse.amplitude * std::sin(phase) + pulse.offset),
                    isAnySideActive(activity) ? 0.4 : 0.2);
}

QList<VoiceGlowPolicy::Stroke> VoiceGlowPolicy::strokes(Levels levels, double intensity)
{
    // The assistant wins a tie, but only above silence: with both levels at 0, the user leads.
    const Voice leader = levels.speech > silence && levels.speech >= levels.mic ? Voice::Assistant : Voice::User;
    const double x = intensity;
    QList<Stroke> halo{
        {leader, 2 * x + 2, 1.5 * x + 2.5, 0.16 * x}, {leader, 2.5 * x + 3.5, 2 * x + 5, 0.11 * x},
        {leader, 3.5 * x + 5, 3 * x + 8, 0.07 * x},   {leader, 4.5 * x + 7, 4 * x + 12, 0.04 * x},
        {leader, 6 * x + 10, 5 * x + 18, 0.022 * x},  {leader, 8 * x + 14, 6 * x + 26, 0.012 * x},
        {leader, 10 * x + 18, 6 * x + 34, 0.005 * x},
    };
    // The halo has the leader's voice only, so the user gets a stroke on top while both are heard.
    if (levels.mic > 0.06 && levels.speech > 0.06)
        halo << Stroke{Voice::User, 5, 10, 0.04 * x};
    return halo;
}
