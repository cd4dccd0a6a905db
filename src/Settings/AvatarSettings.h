/*
 * Declares the avatar's preferences, each a constant that pairs a key with its default or its way
 * of being read. The island and the HUD keep their framing under separate keys, so adjusting one
 * leaves the other alone. The migrations bring stored values up to date and rely on the order in
 * which they are declared.
 */
#pragma once

#include "Settings/Avatars/AvatarModelCatalog.h"
#include "Settings/Avatars/MascotAppearance.h"
#include "Settings/RecordSetting.h"
#include "Settings/SettingsChoices.h"

namespace BrillhavenSettings {

/// Resolved when read and when stored.
struct AvatarModelSetting
{
    QStringView key;

    QString operator()() const;
    void set(const QString &id) const;
};

// The strings are the keys of stored preferences: renaming one loses what the user had set under
// it.
inline constexpr ChoiceSetting<AvatarStyle> avatarStyle{u"brillhaven.avatarStyle", AvatarStyle::Vrm};
inline constexpr AvatarModelSetting avatarModel{u"brillhaven.avatarModel"};
inline constexpr TextSetting videoAvatarDirectory{u"brillhaven.videoAvatarDirectory"};
inline constexpr RecordSetting<MascotAppearance> mascotAppearance{u"brillhaven.mascotAppearance.v1"};

// The migrations write this default into the preferences, so changing it here does not reach users
// for whom they have already run.
inline constexpr NumberSetting avatarZoom{u"brillhaven.avatarZoom", 1.35, 0.65, 1.9};
inline constexpr NumberSetting avatarOffsetX{u"brillhaven.avatarOffsetX", 0, -0.55, 0.55};
inline constexpr NumberSetting avatarOffsetY{u"brillhaven.avatarOffsetY", 0.08, -0.55, 0.55};
inline constexpr NumberSetting avatarYaw{u"brillhaven.avatarYaw", 0, -1.2, 1.2};
inline constexpr NumberSetting avatarPitch{u"brillhaven.avatarPitch", 0, -0.9, 0.9};
inline constexpr NumberSetting avatarRoll{u"brillhaven.avatarRoll", 0, -0.9, 0.9};

inline constexpr NumberSetting hudAvatarZoom{u"brillhaven.hudAvatarZoom", 1.38, 0.65, 1.9};
inline constexpr NumberSetting hudAvatarOffsetX{u"brillhaven.hudAvatarOffsetX", 0, -0.55, 0.55};
inline constexpr NumberSetting hudAvatarOffsetY{u"brillhaven.hudAvatarOffsetY", 0, -0.55, 0.55};
inline constexpr NumberSetting hudAvatarYaw{u"brillhaven.hudAvatarYaw", 0, -1.2, 1.2};
inline constexpr NumberSetting hudAvatarPitch{u"brillhaven.hudAvatarPitch", 0, -0.9, 0.9};
inline constexpr NumberSetting hudAvatarRoll{u"brillhaven.hudAvatarRoll", 0, -0.9, 0.9};

/// The built-in models.
QList<AvatarModelCatalog::Entry> avatarModels();
/// The id of a model that exists, built in or imported.
QString resolvedAvatarModel(const QString &id);

// Each acts once. The launch calls them in this order.
void migrateAvatarFramingDefaultsIfNeeded();
// Comes after the first migration, so that the HUD copies a framing whose oldest defaults have
// already been replaced.
void migrateHudFramingFromIslandIfNeeded();
void migrateLegacyCrittersAvatarToVrmIfNeeded(PreferenceStore &store);
// Comes after the copy to the HUD, so what it resets on the island no longer carries over.
void migrateAvatarFramingCenteredV3IfNeeded(PreferenceStore &store);

} // namespace BrillhavenSettings
