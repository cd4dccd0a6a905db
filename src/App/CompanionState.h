/*
 * Holds the published values that describe the companion: its name and voices, its avatar, and one
 * set of zoom, offset and angles for the avatar and another for the HUD. Work on the screen goes
 * through views(), so the state can live and change without any views attached.
 */
#pragma once

#include "App/Avatars/CustomAvatar.h"
#include "App/Avatars/MascotAppearance.h"
#include "App/Settings/SettingsChoices.h"
#include "Platform/Published.h"

#include <chrono>

// Declared only by name, since this header needs no more than references and pointers to them.
class AppState;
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
    // Keeps a reference to the app, which must therefore outlive this object.
    explicit CompanionState(AppState &app);

    /// Takes over what the settings hold.
    void readSettings();

    /// Ones that do nothing while there are none.
    CompanionViews &views() const;
    // The pointer is held without ownership. Whoever sets it has to set another or null before
    // those views are destroyed, or views() would hand out a dangling reference.
    void setViews(CompanionViews *views);
    // Read-only as a property: bindings learn of a change through viewsChanged, and the value
    // follows from m_views alone.
    Q_PROPERTY(bool hasViews READ hasViews NOTIFY viewsChanged)
    bool hasViews() const { return m_views != nullptr; }
    Q_SIGNAL void viewsChanged();

    Q_INVOKABLE void pinAndWakePortrait();
    void wakeAvatarsAfter(std::chrono::milliseconds delay);

    Q_INVOKABLE void toggleCompanionPortrait();
    Q_INVOKABLE void applyShowFloatingVessa(bool show);

private:
    AppState &m_app;
    // Null while no views are attached, which is what hasViews reports.
    CompanionViews *m_views = nullptr;
};
