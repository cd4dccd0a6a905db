#pragma once

#include <QObject>

class AppState;

/// What the island shows, and whether it is open.
class IslandState : public QObject
{
    Q_OBJECT
    Q_PROPERTY(IslandSurface surface READ surface WRITE setSurface NOTIFY surfaceChanged)
    Q_PROPERTY(bool showSettings READ showSettings WRITE setShowSettings NOTIFY showSettingsChanged)

public:
    enum class IslandSurface { Collapsed, Expanded };
    Q_ENUM(IslandSurface)

    explicit IslandState(AppState &app) : m_app(app) {}

    IslandSurface surface() const { return m_surface; }
    /// Closing the island closes the settings in it.
    void setSurface(IslandSurface surface);
    Q_SIGNAL void surfaceChanged();

    bool showSettings() const { return m_showSettings; }
    /// Showing the settings opens the island.
    void setShowSettings(bool show);
    Q_SIGNAL void showSettingsChanged();

    Q_INVOKABLE void expandSurface();
    Q_INVOKABLE void minimizeIsland();
    Q_INVOKABLE void openSettings();
    Q_INVOKABLE void closeSettings();

private:
    [[maybe_unused]] AppState &m_app;
    IslandSurface m_surface = IslandSurface::Collapsed;
    bool m_showSettings = false;
};
