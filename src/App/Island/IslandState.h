#pragma once

#include "App/Island/NotchDropBag.h"
#include "Island/IslandHoverExpandPolicy.h"
#include "Platform/Published.h"
#include "Platform/StopScope.h"

#include <memory>

class AppState;
class IslandHover;
class IslandPanel;

/// What the island shows, and whether it is open.
class IslandState : public QObject
{
    Q_OBJECT
    Q_PROPERTY(IslandSurface surface READ surface WRITE setSurface NOTIFY surfaceChanged)
    Q_PROPERTY(bool showSettings READ showSettings WRITE setShowSettings NOTIFY showSettingsChanged)

public:
    enum class IslandSurface { Collapsed, Expanded };
    Q_ENUM(IslandSurface)
    enum class IslandPane { Sessions, Chat, Brain };
    Q_ENUM(IslandPane)
    enum class Direction { Forward, Backward };
    Q_ENUM(Direction)
    /// Whether the user wants the island open, so that it may open by itself again.
    enum class Pin { No, Yes };
    Q_ENUM(Pin)

    explicit IslandState(AppState &app);
    ~IslandState() override;

    PUBLISHED(IslandPane, islandPane, setIslandPane, IslandPane::Sessions)
    PUBLISHED(bool, islandFullHeight, writeIslandFullHeight)
    PUBLISHED(bool, showModelPicker, setShowModelPicker)
    PUBLISHED(NotchDropBag, dropBag, setDropBag)
    PUBLISHED(bool, isDropTargeted, setIsDropTargeted)

    IslandSurface surface() const { return m_surface; }
    bool isExpanded() const { return m_surface == IslandSurface::Expanded; }
    /// Closing the island closes the settings in it.
    void setSurface(IslandSurface surface);
    Q_SIGNAL void surfaceChanged();

    bool showSettings() const { return m_showSettings; }
    /// Showing the settings opens the island.
    void setShowSettings(bool show);
    Q_SIGNAL void showSettingsChanged();

    bool userCollapsedIsland = false; ///< it does not open by itself until it is pinned
    bool suppressIslandExpandThisTurn = false;
    bool holdExpandedUntilEngaged = false; ///< it was opened from afar, and waits for the pointer
    bool holdExpandedHasBeenHovered = false;
    bool hasOpenedByItself = false; ///< the user may be typing elsewhere
    StopScope expandSessionRefreshTask; ///< stopped when the island closes

    /// One that does nothing while there is no window.
    IslandPanel &panel() const;
    void setPanel(IslandPanel *panel) { m_panel = panel; }
    IslandHover &hover() const { return *m_hover; }

    bool talkKeepsIslandOpen() const;
    IslandHoverExpandPolicy::CollapseState collapseGuards() const;

    Q_INVOKABLE void expandSurface();
    /// For a click on the top bar.
    Q_INVOKABLE void toggleSurface();
    /// The pointer may be far away, so the island stays open until it has been there.
    Q_INVOKABLE void expandIslandFromAccessibility();
    /// For the tray menu and notifications: opens the island, and keeps it open until the pointer has been there.
    void expandFromAfar();
    /// For a card that came during a turn that wanted the island shut, and that nobody would see.
    void showMissedCard();
    /// For something the user has asked for: does nothing if the running turn wants the island shut. The pointer may be
    /// far away, so an island that this opens stays until it has been there.
    void expandIslandIfAllowed(Pin pin);
    /// For news: does nothing if the user or the running turn wants the island shut.
    void expandIslandIfAllowedPublic();
    Q_INVOKABLE void minimizeIsland(
        IslandHoverExpandPolicy::MinimizeReason reason = IslandHoverExpandPolicy::MinimizeReason::UserAction);
    Q_INVOKABLE void setIslandFullHeight(bool full, IslandState::Pin pin);
    Q_INVOKABLE void chooseIslandPane(IslandState::IslandPane pane);
    Q_INVOKABLE void cycleIslandPane(IslandState::Direction direction);
    Q_INVOKABLE void setHovering(bool hovering);

    Q_INVOKABLE void openSettings();
    Q_INVOKABLE void closeSettings();

private:
    void holdUntilEngaged();
    /// The ids of the cards that wait for an answer. There may be one of each kind.
    QStringList openQuestions() const;
    /// One that the user has not closed the island on.
    bool hasNewQuestion() const;

    AppState &m_app;
    IslandPanel *m_panel = nullptr;
    std::unique_ptr<IslandHover> m_hover;
    IslandSurface m_surface = IslandSurface::Collapsed;
    bool m_showSettings = false;
    QStringList m_questionsWhenClosed;
};

using IslandPane = IslandState::IslandPane;
using IslandSurface = IslandState::IslandSurface;
