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
    enum class Question { ToolCall, Mail, Travel };

    explicit IslandState(AppState &app);
    ~IslandState() override;

    PUBLISHED(IslandPane, islandPane, writeIslandPane, IslandPane::Sessions)
    PUBLISHED(bool, islandFullHeight, writeIslandFullHeight)
    PUBLISHED(bool, showModelPicker, setShowModelPicker)
    PUBLISHED(NotchDropBag, dropBag, setDropBag)
    PUBLISHED(bool, isDropTargeted, setIsDropTargeted)
    // Of the strips, and of the chat's card that waits for an answer, as they were last laid out.
    PUBLISHED(double, stripsHeight, setStripsHeight)
    PUBLISHED(double, promptHeight, setPromptHeight)

    IslandSurface surface() const { return m_surface; }
    bool isExpanded() const { return m_surface == IslandSurface::Expanded; }
    /// Closing the island closes the settings in it.
    void setSurface(IslandSurface surface);
    Q_SIGNAL void surfaceChanged();

    bool showSettings() const { return m_showSettings; }
    /// Showing the settings opens the island.
    void setShowSettings(bool show);
    Q_SIGNAL void showSettingsChanged();

    StopScope expandSessionRefreshTask; ///< stopped when the island closes

    /// One that does nothing while there is no window.
    IslandPanel &panel() const;
    void setPanel(IslandPanel *panel) { m_panel = panel; }
    IslandHover &hover() const { return *m_hover; }

    bool talkKeepsIslandOpen() const;
    IslandHoverExpandPolicy::CollapseState collapseGuards() const;

    /// Why the island opens decides whether it may, and whether it takes the keys. Unless the pointer did it, the pointer
    /// may be far away, and the island stays until it has been there.
    Q_INVOKABLE void expandSurface();
    /// For a click on the top bar.
    Q_INVOKABLE void toggleSurface();
    /// For a user without a pointer, the tray menu and notifications: the island takes the keys too.
    Q_INVOKABLE void expandFromAfar();
    Q_INVOKABLE void expandIslandFromAccessibility() { expandFromAfar(); }
    /// For what the user does elsewhere and then looks for here, such as talking. Whatever wanted the island shut yields.
    void showForUser();
    /// For each card that waits for the user's answer, by its id; empty once there is none of its kind.
    void setQuestion(Question kind, const QString &id) { m_questions[kind] = id; }
    /// For a card that came during a turn that wanted the island shut, and that nobody would see.
    void showMissedCard();
    /// For something the user has asked for: does nothing if the running turn wants the island shut.
    void expandIslandIfAllowed(Pin pin);
    /// For news: does nothing if the user or the running turn wants the island shut.
    void expandIslandIfAllowedPublic();
    /// The user has turned to the island.
    Q_SIGNAL void keysWanted();

    /// The user closed it himself, so it does not open by itself until it is pinned.
    bool userCollapsedIsland() const { return m_userCollapsedIsland; }
    /// Until it is called with false, the running turn wants the island shut.
    void suppressIslandExpandThisTurn(bool suppress) { m_suppressIslandExpandThisTurn = suppress; }
    /// It was not the pointer that opened it, and the pointer has not been there yet.
    bool awaitsPointer() const { return m_holdExpandedUntilEngaged && !m_holdExpandedHasBeenHovered; }
    void holdUntilEngaged();
    void noteEngagement() { m_holdExpandedHasBeenHovered = true; }
    Q_INVOKABLE void minimizeIsland(
        IslandHoverExpandPolicy::MinimizeReason reason = IslandHoverExpandPolicy::MinimizeReason::UserAction);
    Q_INVOKABLE void setIslandFullHeight(bool full, IslandState::Pin pin);
    Q_INVOKABLE void chooseIslandPane(IslandState::IslandPane pane);
    /// For what comes by itself: waits while the user types in the present one.
    void setIslandPane(IslandPane pane);
    /// The same for any change that might cover or take away a field of ours.
    void afterTyping(const std::function<void()> &change);
    Q_INVOKABLE void cycleIslandPane(IslandState::Direction direction);
    Q_INVOKABLE void setHovering(bool hovering);

    /// What the pane has once needed while the island was open: nothing shrinks beneath the pointer.
    double keptFeedHeight() const { return m_keptFeed.pane == islandPane() ? m_keptFeed.height : 0; }
    void keepFeedHeight(double height) { m_keptFeed = {islandPane(), std::max(height, keptFeedHeight())}; }

    Q_INVOKABLE void openSettings();
    Q_INVOKABLE void closeSettings();
    /// For the faces in them, which take a moment to wake up.
    Q_SIGNAL void settingsOpening();
    Q_SIGNAL void settingsClosed();

private:
    void changeAfterTyping();
    /// One that the user has not closed the island on.
    bool hasNewQuestion() const;

    AppState &m_app;
    IslandPanel *m_panel = nullptr;
    std::unique_ptr<IslandHover> m_hover;
    IslandSurface m_surface = IslandSurface::Collapsed;
    bool m_showSettings = false;
    bool m_userCollapsedIsland = false;
    bool m_suppressIslandExpandThisTurn = false;
    bool m_holdExpandedUntilEngaged = false;
    bool m_holdExpandedHasBeenHovered = false;
    QHash<Question, QString> m_questions, m_questionsWhenClosed;
    struct
    {
        IslandPane pane = IslandPane::Sessions;
        double height = 0;
    } m_keptFeed;
    QList<std::function<void()>> m_changesAfterTyping;
};

using IslandPane = IslandState::IslandPane;
using IslandSurface = IslandState::IslandSurface;
