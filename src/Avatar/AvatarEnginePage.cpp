/*
 * Wraps a QML web view as a page that the pool can load, script and move between hosts. make()
 * creates the view, parks it in the incubator and passes its signals on. The view asks fileOf for
 * the files behind its addresses, and gets them from the folder of the latest load().
 */
#include "Avatar/AvatarEnginePage.h"

#include "Companion/Avatars/AvatarAssets.h"
#include "Settings/Avatars/CustomAvatarStore.h"
#include "WebEngine/WebEngineHost.h"

#include <QQuickWindow>

using namespace Qt::StringLiterals;

// An address with a user avatar's id leads to the custom store, any other to the assets and
// `folder`. Without a path there is no file.
static std::optional<WebEnginePlugin::File> fileOf(const QUrl &address, const QString &folder)
{
    const auto id = AvatarAssets::userAvatarUUID(address);
    const auto path = id ? CustomAvatarStore::shared().fileURL(*id) : AvatarAssets::resolve(address, folder);
    if (!path)
        return std::nullopt;
    return WebEnginePlugin::File{*path, AvatarAssets::mimeType(*path)};
}

std::unique_ptr<AvatarPage> AvatarEnginePage::make(QQmlEngine &engine, QQuickItem *incubator)
{
    auto page = std::make_unique<AvatarEnginePage>();
    // The folder is captured by reference, so a later load() changes where files are looked up.
    // The page lives on the heap, so the reference holds when the unique_ptr is moved.
    page->m_view = WebEngineHost::makeView(engine, QUrl(u"qrc:/Brillhaven/Avatar/AvatarPageView.qml"_s),
                                           [&folder = page->m_folder](const QUrl &url) { return fileOf(url, folder); });
    const QQuickItem *view = page->m_view.get();
    if (!view)
        return nullptr;
    page->m_incubator = incubator;
    page->setHost(nullptr);
    // Connected by name, since these signals are declared in QML and have no C++ member to point
    // to.
    connect(view, SIGNAL(finished()), page.get(), SIGNAL(finished()));
    connect(view, SIGNAL(drewFace()), page.get(), SIGNAL(drewFace()));
    connect(view, SIGNAL(failed(QString)), page.get(), SIGNAL(failed(QString)));
    connect(view, SIGNAL(terminated()), page.get(), SIGNAL(terminated()));
    connect(view, SIGNAL(cannotDraw()), page.get(), SIGNAL(cannotDraw()));
    return page;
}

AvatarEnginePage::~AvatarEnginePage()
{
    // The view is destroyed after this body has run, and must not signal to a half-destroyed page.
    // It is null if make() gave up.
    if (m_view)
        m_view->disconnect(this);
}

void AvatarEnginePage::load(const QString &folder)
{
    m_folder = folder;
    // Queued, since this may be called from inside the engine's signal of a failure.
    QMetaObject::invokeMethod(m_view.get(), "open", Qt::QueuedConnection, Q_ARG(QString, AvatarAssets::pageURL));
}

void AvatarEnginePage::loadHtml(const QString &html)
{
    QMetaObject::invokeMethod(m_view.get(), "openHtml", Qt::QueuedConnection, Q_ARG(QString, html));
}

void AvatarEnginePage::evaluate(const QString &script)
{
    QMetaObject::invokeMethod(m_view.get(), "evaluate", Q_ARG(QString, script));
}

void AvatarEnginePage::setHost(QObject *item)
{
    m_view->setVisible(item != nullptr);
    m_view->setParentItem(item ? qobject_cast<QQuickItem *>(item) : m_incubator.data());
}

void AvatarEnginePage::setFrame(const QRectF &frame)
{
    m_view->setPosition(frame.topLeft());
    m_view->setSize(frame.size());
}

bool AvatarEnginePage::isInVisibleWindow() const
{
    const QWindow *window = m_view->window();
    // A window faded to an opacity of 0.05 or less counts as unseen.
    return m_view->isVisible() && window && window->isVisible() && window->opacity() > 0.05;
}
