/*
 * Keeps the avatar's framing on two surfaces, the island and the HUD, in step between the live
 * state and the stored settings. One table per surface pairs a setting with its getter and setter,
 * so that both surfaces share the code for reading, changing, saving and resetting. A change
 * reaches the state at once and the settings after a short delay; a reset goes the other way,
 * settings first. The HUD head's diameter has its own path, without a delay.
 */
#include "App/Companion/CompanionState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Companion/Hud/CompanionHudController.h"
#include "Platform/Platform.h"
#include "Settings/AvatarSettings.h"
#include "Settings/CompanionSettings.h"

#include <cmath>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;
using FramingSurface = CompanionState::FramingSurface;

constexpr double smallestFramingChange = 0.004;
constexpr double smallestDiameterChange = 0.4;
constexpr auto framingPersistDelay = 220ms;

namespace {

struct FramingMember
{
    // A reference, so the constexpr tables below can only name settings with static storage.
    const NumberSetting &setting;
    const double &(CompanionState::*read)() const;
    void (CompanionState::*write)(double);
};

/// In the order of `CompanionState::Framing`.
using FramingMembers = std::array<FramingMember, 6>;

} // namespace

static const FramingMembers &membersOf(FramingSurface surface)
{
    using namespace BrillhavenSettings;
    using State = CompanionState;
    static constexpr FramingMembers island{{
        {avatarZoom, &State::avatarZoom, &State::setAvatarZoom},
        {avatarOffsetX, &State::avatarOffsetX, &State::setAvatarOffsetX},
        {avatarOffsetY, &State::avatarOffsetY, &State::setAvatarOffsetY},
        {avatarYaw, &State::avatarYaw, &State::setAvatarYaw},
        {avatarPitch, &State::avatarPitch, &State::setAvatarPitch},
        {avatarRoll, &State::avatarRoll, &State::setAvatarRoll},
    }};
    static constexpr FramingMembers hud{{
        {hudAvatarZoom, &State::hudAvatarZoom, &State::setHudAvatarZoom},
        {hudAvatarOffsetX, &State::hudAvatarOffsetX, &State::setHudAvatarOffsetX},
        {hudAvatarOffsetY, &State::hudAvatarOffsetY, &State::setHudAvatarOffsetY},
        {hudAvatarYaw, &State::hudAvatarYaw, &State::setHudAvatarYaw},
        {hudAvatarPitch, &State::hudAvatarPitch, &State::setHudAvatarPitch},
        {hudAvatarRoll, &State::hudAvatarRoll, &State::setHudAvatarRoll},
    }};
    return surface == FramingSurface::Island ? island : hud;
}

/// The wanted value within the setting's range; none if it hardly differs from the present one.
static std::optional<double> changed(double present, double wanted, const NumberSetting &range, double smallestChange)
{
    const double value = std::clamp(wanted, range.least, range.most);
    // With a threshold of 0.004 and a range that allows both, going from 1 to 1.003 gives none,
    // while 1.01 goes through. The range is applied first, so pushing on against a limit already
    // reached gives none too. So does NaN, which fails the comparison.
    return std::abs(value - present) > smallestChange ? std::optional(value) : std::nullopt;
}

void CompanionState::readFraming(FramingSurface surface)
{
    for (const FramingMember &member : membersOf(surface))
        (this->*member.write)(member.setting());
}

void CompanionState::applyFraming(FramingSurface surface, Framing quantity, double wanted)
{
    // The enum's value is the index, so a new quantity needs its entry at the same place in both
    // tables. `at` throws for an index beyond the table.
    const FramingMember &member = membersOf(surface).at(size_t(quantity));
    const auto value = changed((this->*member.read)(), wanted, member.setting, smallestFramingChange);
    if (!value)
        return;
    (this->*member.write)(*value);
    scheduleFramingPersist(surface);
}

void CompanionState::scheduleFramingPersist(FramingSurface surface)
{
    framingPersistTask(surface).start(*Platform::current().clock, framingPersistDelay, [this, surface] {
        // Values are read when the delay ends, so later changes are saved too. All six are
        // written, whichever one changed.
        for (const FramingMember &member : membersOf(surface))
            member.setting.set((this->*member.read)());
    });
}

void CompanionState::resetFraming(FramingSurface surface)
{
    // A save still waiting would only write all six again after the reset.
    framingPersistTask(surface).cancel();
    for (const FramingMember &member : membersOf(surface))
        member.setting.set(member.setting.byDefault);
    // The state takes its values from the settings just written, without the threshold of
    // `applyFraming`, so even a tiny deviation is reset.
    readFraming(surface);
}

void CompanionState::resetAvatarFraming()
{
    resetFraming(FramingSurface::Island);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Island framing reset"_s);
}

void CompanionState::resetHudAvatarFraming()
{
    resetFraming(FramingSurface::Hud);
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"HUD framing reset"_s);
}

void CompanionState::applyHudHeadDiameter(double wanted)
{
    const auto diameter =
        changed(hudHeadDiameter(), wanted, BrillhavenSettings::hudHeadDiameter, smallestDiameterChange);
    if (!diameter)
        return;
    setHudHeadDiameter(*diameter);
    BrillhavenSettings::hudHeadDiameter.set(*diameter);
    m_hud->applyHeadDiameter(*diameter);
    m_app.activity()->setStatusMessage(u"HUD size %1pt"_s.arg(std::lround(*diameter)));
}
