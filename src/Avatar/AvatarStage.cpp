/*
 * Sets the pool's page maker, at once without an island window, else through the event queue after
 * that window's first swapped frame.
 */
#include "Avatar/AvatarStage.h"

#include "Avatar/AvatarEnginePage.h"
#include "Companion/Avatars/AvatarWebViewPool.h"

#include <QQuickWindow>

AvatarStage::AvatarStage(AppState &app, QQmlEngine &engine, QQuickWindow *island)
    : m_engine(engine), m_incubator(island ? island->contentItem() : nullptr), m_views(app)
{
    if (island)
        connect(island, &QQuickWindow::frameSwapped, this, &AvatarStage::open,
                Qt::ConnectionType(Qt::QueuedConnection | Qt::SingleShotConnection));
    else
        open();
}

AvatarStage::~AvatarStage()
{
    // The maker captures `this`, so the pool must let go of it before the stage is gone.
    AvatarWebViewPool::shared().setPageMaker({});
}

/// Lets the pool make pages. Faces that are shown ask for theirs at once.
void AvatarStage::open()
{
    AvatarWebViewPool::shared().setPageMaker([this] { return AvatarEnginePage::make(m_engine, m_incubator); });
}
