#pragma once

#include "Platform/Published.h"

#include <QObject>

class AppState;

/// What the island shows, and whether it is open.
class IslandState : public QObject
{
    Q_OBJECT

public:
    enum class IslandSurface { Collapsed, Expanded };
    Q_ENUM(IslandSurface)

    explicit IslandState(AppState &app) : m_app(app) {}

    PUBLISHED(IslandSurface, surface, setSurface, IslandSurface::Collapsed)

    Q_INVOKABLE void expandSurface();
    Q_INVOKABLE void minimizeIsland();

private:
    [[maybe_unused]] AppState &m_app;
};
