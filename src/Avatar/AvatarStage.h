#pragma once

#include "App/Companion/AvatarViews.h"

#include <QPointer>
#include <QQuickItem>

/// Gives the state its avatars, and the pool its web views.
class AvatarStage : public QObject
{
public:
    /// The web engine is started only after the first frame of `island`, so that the launch doesn't wait for it.
    AvatarStage(AppState &app, QQmlEngine &engine, QQuickWindow *island);
    ~AvatarStage() override;

private:
    void open();

    QQmlEngine &m_engine;
    QPointer<QQuickItem> m_incubator;
    AvatarViews m_views;
};
