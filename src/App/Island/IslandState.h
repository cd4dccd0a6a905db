#pragma once

#include "App/Island/NotchDropBag.h"
#include "Island/IslandHoverExpandPolicy.h"
#include "Platform/Facilities/Clock.h"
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
    enum class Question { ToolCall, Mail, Travel };

    /// Why the island opens. The first four are the user's own doing and open it at once, whoever wanted it shut; unless
    /// the pointer did it, the island then stays until the pointer has been there. The others wait while he types in a
    /// field of ours, and are forgotten if he closes the island or goes on typing for long. None of them opens it during
    /// a turn that wants it shut.
    enum class Opening {
        Pointer, ///< rests on it
        Click, ///< on its bar; it takes the keys
        FromAfar, ///< by the tray menu, a notification or a screen reader; it takes the keys
        Doing, ///< what he does elsewhere and then looks for here, such as talking
        Result, ///< of something he has asked for
        Question, ///< a card waits for his answer, for as long as it does
        Progress, ///< of what he has asked for earlier: not if he has closed the island
        News, ///< the same, and only if he wants it to open for news
    };
    Q_ENUM(Opening)

    explicit IslandState(AppState &app);
    ~IslandState() override;

    PUBLISHED(IslandPane, islandPane, writeIslandPane, IslandPane::Sessions)
    PUBLISHED(bool, islandFullHeight, writeIslandFullHeight)
    PUBLISHED(bool, showModelPicker, setShowModelPicker)
    PUBLISHED(NotchDropBag, dropBag, setDropBag)
    PUBLISHED(bool, isDropTargeted, setIsDropTargeted)
    // As they were last laid out; of the composer, for all that it holds.
    PUBLISHED(double, stripsHeight, setStripsHeight)
    PUBLISHED(double, composerHeight, setComposerHeight)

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

    /// The one way to open it. Of an open one it shows the pane, and with the first four gives it the keys or the room.
    Q_INVOKABLE void open(IslandState::Opening why);
    void open(Opening why, IslandPane pane);
    /// For a click on the top bar. After the pointer has opened it, the first one is the click that was meant to.
    Q_INVOKABLE void toggleSurface();
    /// Of a mouse button, anywhere in the open island, before anything comes of it.
    void notePress()
    {
        if (m_pressesSincePointer)
            ++*m_pressesSincePointer;
    }
    /// For each card that waits for the user's answer, by its id; empty once there is none of its kind.
    void setQuestion(Question kind, const QString &id) { m_questions[kind] = id; }
    /// The user has turned to the island.
    Q_SIGNAL void keysWanted();

    /// The user closed it himself, so it does not open for news until he has opened it again.
    bool userCollapsedIsland() const { return m_userCollapsedIsland; }
    /// Until it is called with false, the running turn wants the island shut.
    void suppressIslandExpandThisTurn(bool suppress) { m_suppressIslandExpandThisTurn = suppress; }
    /// It was not the pointer that opened it, and the pointer has not been there yet.
    bool awaitsPointer() const { return m_holdExpandedUntilEngaged && !m_holdExpandedHasBeenHovered; }
    void holdUntilEngaged();
    void noteEngagement() { m_holdExpandedHasBeenHovered = true; }
    Q_INVOKABLE void minimizeIsland(
        IslandHoverExpandPolicy::MinimizeReason reason = IslandHoverExpandPolicy::MinimizeReason::UserAction);
    /// For the user's button.
    Q_INVOKABLE void setIslandFullHeight(bool full);
    Q_INVOKABLE void chooseIslandPane(IslandState::IslandPane pane);
    /// For what comes by itself: waits while the user types in the present one.
    void setIslandPane(IslandPane pane);
    Q_INVOKABLE void cycleIslandPane(IslandState::Direction direction);
    Q_INVOKABLE void setHovering(bool hovering);

    /// What the pane has once needed while the island was open: nothing shrinks beneath the pointer.
    double keptFeedHeight() const { return m_keptFeed.pane == islandPane() ? m_keptFeed.height : 0; }
    void keepFeedHeight(double height) { m_keptFeed = {islandPane(), std::max(height, keptFeedHeight())}; }

    Q_INVOKABLE void openSettings();
    /// Where the user was, if the island was closed over them. The keys stay where they are.
    void returnToSettings();
    Q_INVOKABLE void closeSettings();
    /// For the faces in them, which take a moment to wake up.
    Q_SIGNAL void settingsOpening();
    Q_SIGNAL void settingsClosed();

private:
    /// What has to wait while the user types.
    struct HeldBack
    {
        std::optional<Opening> why;
        std::optional<IslandPane> pane;
        Clock::Duration since;
    };

    void request(Opening why, std::optional<IslandPane> pane);
    bool mayOpen(Opening why) const;
    void openNow(Opening why);
    void grow();
    static bool isUserTyping();
    void holdBack(std::optional<Opening> why, std::optional<IslandPane> pane);
    void changeAfterTyping();
    /// One that the user has not closed the island on.
    bool isNew(Question kind) const;

    AppState &m_app;
    IslandPanel *m_panel = nullptr;
    std::unique_ptr<IslandHover> m_hover;
    IslandSurface m_surface = IslandSurface::Collapsed;
    bool m_showSettings = false;
    bool m_closedOverSettings = false;
    std::optional<int> m_pressesSincePointer; ///< none if it was not the pointer that opened it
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
    QList<HeldBack> m_heldBack;
};

using IslandPane = IslandState::IslandPane;
using IslandSurface = IslandState::IslandSurface;
