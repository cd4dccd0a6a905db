#pragma once

#include "App/Island/FullScreen.h"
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

    /// Why the island opens.
    ///
    /// The first four come from the user and open it at once. If neither the pointer nor a click did it, the island
    /// stays open until the pointer has been on it.
    /// The other four wait while the user types in a field of the program. They are dropped when the user closes the
    /// island, and all but a question also when the typing goes on for long. During a turn that wants the island shut,
    /// and over a film or a presentation, they don't open it.
    enum class Opening {
        Pointer, ///< the pointer rests on the collapsed island
        Click, ///< on the top bar; the island takes the keyboard
        FromAfar, ///< from the tray menu, a notification or a screen reader; the island takes the keyboard
        Doing, ///< the user began something that the island shows, such as talking
        Result, ///< the user asked for it, and it is there
        Question, ///< a card waits for the user's answer
        Progress, ///< of work that the user began earlier; not if the user has closed the island
        News, ///< such as mail; not if the user has closed the island, or switched this off
    };
    Q_ENUM(Opening)

    explicit IslandState(AppState &app);
    ~IslandState() override;

    PUBLISHED(IslandPane, islandPane, writeIslandPane, IslandPane::Sessions)
    PUBLISHED(bool, islandFullHeight, writeIslandFullHeight)
    PUBLISHED(bool, showModelPicker, setShowModelPicker)
    PUBLISHED(NotchDropBag, dropBag, setDropBag)
    PUBLISHED(bool, isDropTargeted, setIsDropTargeted)
    // As the views last measured them. The composer's is the height that its whole text needs.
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

    /// Before the window exists, a panel that does nothing.
    IslandPanel &panel() const;
    void setPanel(IslandPanel *panel) { m_panel = panel; }
    IslandHover &hover() const { return *m_hover; }

    /// On the island's screen. Until a film or a presentation ends, only the user opens the island.
    FullScreen fullScreen() const { return m_fullScreen; }

    bool showsChat() const;
    bool talkKeepsIslandOpen() const;
    IslandHoverExpandPolicy::CollapseState collapseGuards() const;

    /// The only way to open the island. If it is open already, this shows the pane and may give it the keyboard.
    Q_INVOKABLE void open(IslandState::Opening why);
    void open(Opening why, IslandPane pane);
    /// For a click on the top bar. If the pointer has just opened the island, the first click was meant to open it, and
    /// doesn't close it.
    Q_INVOKABLE void toggleSurface();
    /// To be called for each press of a mouse button in the open island, before the views react to it.
    void notePress()
    {
        if (m_pressesSincePointer)
            ++*m_pressesSincePointer;
    }
    /// Tells which card of this kind waits for the user's answer; an empty `id` for none.
    void setQuestion(Question kind, const QString &id) { m_questions[kind] = id; }
    /// The user has turned to the island, which is to take the keyboard.
    Q_SIGNAL void keysWanted();

    /// The user has closed the island, so news don't open it until the user has opened it again.
    bool userCollapsedIsland() const { return m_userCollapsedIsland; }
    /// For a turn that wants the island shut. It stays so until this is called with false.
    void suppressIslandExpandThisTurn(bool suppress) { m_suppressIslandExpandThisTurn = suppress; }
    /// The island was not opened by the pointer and stays open until the pointer has been on it.
    bool awaitsPointer() const { return m_holdExpandedUntilEngaged && !m_holdExpandedHasBeenHovered; }
    void holdUntilEngaged();
    void noteEngagement() { m_holdExpandedHasBeenHovered = true; }
    /// The user has seen what is there, and clicked elsewhere.
    void noteTurnedAway();
    Q_INVOKABLE void minimizeIsland(
        IslandHoverExpandPolicy::MinimizeReason reason = IslandHoverExpandPolicy::MinimizeReason::UserAction);
    /// For the button with which the user makes the island as high as the screen allows.
    Q_INVOKABLE void setIslandFullHeight(bool full);
    Q_INVOKABLE void chooseIslandPane(IslandState::IslandPane pane);
    /// Changes the pane without the user's doing, so it waits while the user types in the present one.
    void setIslandPane(IslandPane pane);
    Q_INVOKABLE void cycleIslandPane(IslandState::Direction direction);
    Q_INVOKABLE void setHovering(bool hovering);

    /// The most that the pane has needed since the island opened. It keeps that height, so that nothing moves away from
    /// beneath the pointer.
    double keptFeedHeight() const { return m_keptFeed.pane == islandPane() ? m_keptFeed.height : 0; }
    void keepFeedHeight(double height) { m_keptFeed = {islandPane(), std::max(height, keptFeedHeight())}; }

    Q_INVOKABLE void openSettings();
    /// Shows the settings again if the island was closed while they were open. The keyboard stays where it is.
    void returnToSettings();
    Q_INVOKABLE void closeSettings();
    /// Comes early, since the faces in the settings take a moment to wake up.
    Q_SIGNAL void settingsOpening();
    Q_SIGNAL void settingsClosed();

private:
    /// An opening or a change of pane that waits while the user types.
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
    /// A card waits that was not there yet when the user closed the island.
    bool isNew(Question kind) const;

    AppState &m_app;
    IslandPanel *m_panel = nullptr;
    std::unique_ptr<IslandHover> m_hover;
    IslandSurface m_surface = IslandSurface::Collapsed;
    FullScreen m_fullScreen = FullScreen::None;
    bool m_showSettings = false;
    bool m_closedOverSettings = false;
    std::optional<int> m_pressesSincePointer; ///< none if the island was not opened by the pointer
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
