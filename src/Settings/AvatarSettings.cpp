/*
 * Reads, stores and migrates the avatar's settings. A model id passes through
 * `resolvedAvatarModel` on its way in and out, which checks it against the built-in models and the
 * store of imported ones. The migrations replace outdated values, and each leaves a marker in the
 * preferences so that a later launch returns early.
 */
#include "Settings/AvatarSettings.h"

#include "Settings/Avatars/CustomAvatarStore.h"

#include <algorithm>
#include <cmath>

using namespace Qt::StringLiterals;

namespace BrillhavenSettings {

QList<AvatarModelCatalog::Entry> avatarModels()
{
    return {{u"diduri"_s, u"Diduri"_s}, {u"rud"_s, u"Rud"_s}};
}

QString resolvedAvatarModel(const QString &id)
{
    QStringList customIDs;
    // The store lists bare UUIDs while a setting holds the prefixed form, so the prefix is added
    // before the two are compared.
    for (const CustomAvatar &avatar : CustomAvatarStore::shared().list())
        customIDs << AvatarModelCatalog::customPrefix + avatar.id;
    return AvatarModelCatalog::resolve(id, avatarModels(), customIDs);
}

QString AvatarModelSetting::operator()() const
{
    return resolvedAvatarModel(TextSetting{key}());
}

void AvatarModelSetting::set(const QString &id) const
{
    persist(resolvedAvatarModel(id), key);
}

namespace {

/// What an older version began with. A value this near to it was not the user's choice.
struct OldDefault
{
    double value;
    double tolerance;
};

} // namespace

static void resetUnlessChosen(PreferenceStore &store, const NumberSetting &setting,
                              std::initializer_list<OldDefault> oldDefaults)
{
    const auto stored = store.number(setting.key);
    // Dereferences `stored`, so the test for a missing value must come first in the condition
    // below.
    const auto isNear = [&stored](OldDefault old) { return std::abs(*stored - old.value) < old.tolerance; };
    if (!stored || std::ranges::any_of(oldDefaults, isNear))
        store.set(setting.key, setting.byDefault);
}

void migrateAvatarFramingDefaultsIfNeeded()
{
    constexpr QStringView marker = u"brillhaven.avatarFramingHeadshotV2";
    PreferenceStore &store = liveStore();
    if (store.value(marker))
        return;
    resetUnlessChosen(store, avatarZoom, {{1.0, 0.02}, {1.55, 0.06}});
    resetUnlessChosen(store, avatarOffsetY, {{0, 0.02}, {0.10, 0.03}});
    resetUnlessChosen(store, avatarOffsetX, {{0, 0.03}});
    store.set(marker, true);
    store.set(u"brillhaven.avatarFramingFaceFillV1", true);
}

void migrateHudFramingFromIslandIfNeeded()
{
    constexpr QStringView marker = u"brillhaven.hudAvatarFramingSplitV1";
    if (liveStore().value(marker))
        return;
    constexpr std::pair<NumberSetting, NumberSetting> framings[] = {
        {avatarZoom, hudAvatarZoom}, {avatarOffsetX, hudAvatarOffsetX}, {avatarOffsetY, hudAvatarOffsetY},
        {avatarYaw, hudAvatarYaw},   {avatarPitch, hudAvatarPitch},     {avatarRoll, hudAvatarRoll},
    };
    // A HUD value that is already stored wins; the others start from what the island shows now,
    // its default included.
    for (const auto &[island, hud] : framings) {
        if (!liveStore().value(hud.key))
            hud.set(island());
    }
    persist(true, marker);
}

void migrateLegacyCrittersAvatarToVrmIfNeeded(PreferenceStore &store)
{
    constexpr QStringView marker = u"brillhaven.migratedCrittersAvatarRemovedV1";
    // Unlike the framing markers, which count as soon as they are present, this one must hold
    // true.
    if (store.truth(marker).value_or(false))
        return;
    if (store.text(avatarStyle.key) == u"critters"_s) {
        store.set(avatarStyle.key, Cases::rawValue(AvatarStyle::Vrm));
        // The stored model is resolved along with the change of style, so a missing or unknown one
        // becomes the default model.
        store.set(avatarModel.key, resolvedAvatarModel(store.text(avatarModel.key).value_or(QString())));
    }
    store.set(marker, true);
}

void migrateAvatarFramingCenteredV3IfNeeded(PreferenceStore &store)
{
    constexpr QStringView marker = u"brillhaven.avatarFramingCenteredV3";
    if (store.value(marker))
        return;
    // 1.28 was not among the old defaults of the first migration, so it needs this later pass
    // under its own marker.
    resetUnlessChosen(store, avatarZoom, {{1.28, 0.03}});
    resetUnlessChosen(store, avatarOffsetY, {{0, 0.02}});
    store.set(marker, true);
}

} // namespace BrillhavenSettings
