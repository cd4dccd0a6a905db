/*
 * Changes the persona's name and avatar model, and imports or removes the user's own models.
 * Import and removal do their file work in the background; the callback then updates the published
 * list and the message. Both of them, and the fallback for a model that can't be displayed, switch
 * through `applyAvatarModel`, which keeps the published value, the setting, the active intern and
 * the pages in step.
 */
#include "App/Companion/CompanionState.h"

#include "App/Activity/ActivityState.h"
#include "App/AppState.h"
#include "App/Companion/CompanionViews.h"
#include "App/Talk/TalkState.h"
#include "Platform/Background.h"
#include "Platform/Text.h"
#include "Settings/AvatarSettings.h"
#include "Settings/Avatars/CustomAvatarStore.h"
#include "Settings/PersonaSettings.h"
#include "Voice/Persona/VessaPersonality.h"

using namespace Qt::StringLiterals;

constexpr qsizetype longestName = 32;

// The prefix marks a model as the user's own. Comparisons with `avatarModel()` need this form, not
// the bare id.
static QString modelOf(const CustomAvatar &avatar)
{
    return "user-"_L1 + avatar.id;
}

void CompanionState::applyCompanionName(const QString &typed)
{
    const QString trimmed = typed.trimmed();
    // Spaces around the name are cut before the length is checked, and a name of nothing but
    // spaces counts as empty.
    const QString name = trimmed.isEmpty() ? VessaPersonality::defaultName : Text::first(trimmed, longestName);
    BrillhavenSettings::soulName.set(name);
    setCompanionName(name);
    QList<ActivityLine> earlier = m_app.activity()->activityLines();
    // Typing "Ann" calls this three times. The line for "A" is taken out when "An" arrives, and
    // that one at "Ann", so a single line is left. If something else was reported in between, the
    // older line stays.
    if (!earlier.isEmpty() && earlier.first().title.startsWith(u"Companion → ")) // the name is applied at each key
        m_app.activity()->setActivityLines(earlier.mid(1));
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Companion → "_s + name);
    m_app.activity()->setStatusMessage(u"Name → "_s + name);
}

void CompanionState::applyAvatarModel(const QString &id)
{
    setAvatarModel(BrillhavenSettings::resolvedAvatarModel(id));
    // Stores the resolved id, not the one passed in, so that the setting and the published value
    // agree.
    BrillhavenSettings::avatarModel.set(avatarModel());
    m_app.talk()->setActiveIntern(avatarModel());
    views().republishLastState();
    m_app.activity()->pushActivity(ActivityKind::Lifecycle, u"Avatar → "_s + avatarModel());
}

void CompanionState::importCustomAvatar(const QString &path)
{
    if (customAvatarImporting())
        return;
    setCustomAvatarImporting(true);
    setCustomAvatarImportMessage({});
    CustomAvatarStore &store = CustomAvatarStore::shared();
    const auto import = [&store, path] { return store.importFile(path); };
    Background::run(this, import, [this, &store](const CustomAvatarStore::Imported &avatar) {
        // Before the result is looked at, so that a failed import doesn't block the next one.
        setCustomAvatarImporting(false);
        if (!avatar) {
            setCustomAvatarImportMessage(avatar.error().userMessage());
            return;
        }
        // The list comes before the model: if the new model turns out to be unusable,
        // `handleUnusableAvatar` finds its name there.
        setCustomAvatars(store.list());
        applyAvatarModel(modelOf(*avatar));
        setCustomAvatarImportMessage(u"Imported %1."_s.arg(avatar->name));
    });
}

void CompanionState::removeCustomAvatar(CustomAvatar avatar)
{
    // Leaves the model before its files are removed, so that the face isn't showing something that
    // is about to vanish.
    if (avatarModel() == modelOf(avatar))
        applyAvatarModel(u"diduri"_s);
    CustomAvatarStore &store = CustomAvatarStore::shared();
    const auto remove = [&store, id = avatar.id] {
        store.remove(id);
        return store.list();
    };
    Background::run(this, remove, [this, avatar](const QList<CustomAvatar> &rest) {
        setCustomAvatars(rest);
        // Success is judged by the list read after the removal: if the id is still there, the
        // message says that it failed.
        const bool isGone = std::ranges::count(rest, avatar.id, &CustomAvatar::id) == 0;
        setCustomAvatarImportMessage((isGone ? u"Removed %1."_s : u"Couldn't remove %1."_s).arg(avatar.name));
    });
}

void CompanionState::handleUnusableAvatar(const QString &id)
{
    // A late report about a model that is no longer in use must not replace the present one.
    if (id != avatarModel())
        return;
    const auto avatar = std::ranges::find(customAvatars(), id, modelOf);
    const QString name = avatar == customAvatars().end() ? u"That model"_s : avatar->name;
    applyAvatarModel(AvatarModelCatalog::defaultModel);
    // Set after the switch, as the last word on what happened. A model that isn't in the custom
    // list is called "That model".
    setCustomAvatarImportMessage(name + " couldn't be displayed. Switched to Diduri."_L1);
}
