/*
 * Holds what the interface shows of the persona as published properties, and the methods that
 * change it. A setter alone changes the published value; the apply methods also write the setting
 * and bring the HUD, the pages or the activity up to date, so a choice of the user should go
 * through them. The pages themselves are reached through `CompanionViews`, which registers from
 * outside and may be absent.
 */
#pragma once

#include "Platform/DelayedWork.h"
#include "Platform/Published.h"
#include "Settings/Avatars/CustomAvatar.h"
#include "Settings/Avatars/MascotAppearance.h"
#include "Settings/SettingsChoices.h"

#include <array>
#include <chrono>

class AppState;
class CompanionHudController;
class CompanionViews;

/// The persona's name, face and voice, and where it is shown.
class CompanionState : public QObject
{
    Q_OBJECT
    PUBLISHED(QString, companionName, setCompanionName)
    PUBLISHED(QString, realtimeVoice, setRealtimeVoice)
    PUBLISHED(QString, animeOpenAIVoice, setAnimeOpenAIVoice)

    PUBLISHED(QString, avatarModel, setAvatarModel)
    PUBLISHED(BrillhavenSettings::AvatarStyle, avatarStyle, setAvatarStyle)
    PUBLISHED(MascotAppearance, mascotAppearance, setMascotAppearance)
    PUBLISHED(QList<CustomAvatar>, customAvatars, setCustomAvatars)
    PUBLISHED(bool, customAvatarImporting, setCustomAvatarImporting)
    PUBLISHED_OPTIONAL(QString, customAvatarImportMessage, setCustomAvatarImportMessage)

    PUBLISHED(double, avatarZoom, setAvatarZoom)
    PUBLISHED(double, avatarOffsetX, setAvatarOffsetX)
    PUBLISHED(double, avatarOffsetY, setAvatarOffsetY)
    PUBLISHED(double, avatarYaw, setAvatarYaw)
    PUBLISHED(double, avatarPitch, setAvatarPitch)
    PUBLISHED(double, avatarRoll, setAvatarRoll)

    PUBLISHED(double, hudAvatarZoom, setHudAvatarZoom)
    PUBLISHED(double, hudAvatarOffsetX, setHudAvatarOffsetX)
    PUBLISHED(double, hudAvatarOffsetY, setHudAvatarOffsetY)
    PUBLISHED(double, hudAvatarYaw, setHudAvatarYaw)
    PUBLISHED(double, hudAvatarPitch, setHudAvatarPitch)
    PUBLISHED(double, hudAvatarRoll, setHudAvatarRoll)
    PUBLISHED(double, hudHeadDiameter, setHudHeadDiameter)

    PUBLISHED(bool, showCompanionPortrait, setShowCompanionPortrait)
    PUBLISHED(bool, showFloatingVessa, setShowFloatingVessa)

public:
    // The values serve as indexes into `m_framingPersistTasks`, so they have to start at 0 without
    // gaps, and a third surface needs a larger array.
    enum class FramingSurface { Island, Hud };
    Q_ENUM(FramingSurface)
    enum class Framing { Zoom, OffsetX, OffsetY, Yaw, Pitch, Roll };
    // Registered with the meta-object system together with `FramingSurface`, as both are
    // parameters of the invokable `applyFraming`.
    Q_ENUM(Framing)

    explicit CompanionState(AppState &app);

    /// Shows what the settings hold.
    void readSettings();

    CompanionHudController *hud() const { return m_hud; }
    QString hudBrainStatusLabel() const;

    /// While no views are set, their functions do nothing.
    CompanionViews &views() const;
    // Doesn't take ownership. Whoever sets the views must set null before they are destroyed.
    // `viewsChanged` is emitted at each call, even for the same pointer.
    void setViews(CompanionViews *views);
    Q_PROPERTY(bool hasViews READ hasViews NOTIFY viewsChanged)
    bool hasViews() const { return m_views != nullptr; }
    Q_SIGNAL void viewsChanged();

    Q_INVOKABLE void pinAndWakePortrait();
    // The views are looked up when the delay is over, not now.
    void wakeAvatarsAfter(std::chrono::milliseconds delay);

    // Unlike `applyShowCompanionPortrait`, which it calls, this also flashes a status.
    Q_INVOKABLE void toggleCompanionPortrait();
    void applyShowCompanionPortrait(bool show);
    Q_INVOKABLE void applyShowFloatingVessa(bool show);

    // Can be called at each key: blank text gives the default name, and a long one is cut.
    Q_INVOKABLE void applyCompanionName(const QString &typed);
    // For video the status follows later, when a background check has found out whether the clips
    // are there.
    void applyAvatarStyle(BrillhavenSettings::AvatarStyle style);
    static QString avatarStyleTitle(BrillhavenSettings::AvatarStyle style);
    // The id is resolved first, so the model in use afterwards may be another one than asked for.
    Q_INVOKABLE void applyAvatarModel(const QString &id);
    /// Works in the background. Does nothing while another import runs.
    void importCustomAvatar(const QString &path);
    // By value, as the avatar's name is still needed for the message when the background work is
    // done. If its model is in use, the default one takes over first.
    void removeCustomAvatar(CustomAvatar avatar);
    /// Changes to the default model if this one, which keeps crashing its page, is in use.
    void handleUnusableAvatar(const QString &id);

    /// For sliders: tiny changes are dropped, and the settings are written when the drag pauses.
    Q_INVOKABLE void applyFraming(CompanionState::FramingSurface surface, CompanionState::Framing quantity,
                                  double wanted);
    Q_INVOKABLE void resetAvatarFraming();
    Q_INVOKABLE void resetHudAvatarFraming();
    Q_INVOKABLE void applyHudHeadDiameter(double wanted);

private:
    void readFraming(FramingSurface surface);
    void resetFraming(FramingSurface surface);
    void scheduleFramingPersist(FramingSurface surface);
    // A task of its own for each surface, so that dragging a slider for one doesn't disturb the
    // pending write for the other.
    DelayedWork &framingPersistTask(FramingSurface surface) { return m_framingPersistTasks[size_t(surface)]; }

    AppState &m_app;
    // Created in the constructor and never exchanged, so the pointer can be kept as long as this
    // object lives.
    CompanionHudController *const m_hud;
    // Null until views register and after they have gone; use `views()`, which copes with that.
    CompanionViews *m_views = nullptr;
    std::array<DelayedWork, 2> m_framingPersistTasks;
};
