#include "WebEngine/HiddenPage.h"

#include "Platform/Platform.h"
#include "WebEngine/WebEngineHost.h"

#include <QCoroSignal>
#include <QQmlEngine>
#include <QQuickWindow>

#include <unistd.h>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

constexpr auto settlingTime = 4200ms;
constexpr auto hardStop = 14s;

QCoro::Task<QString> HiddenPage::loadInnerText(QQmlEngine *engine, QUrl url, std::stop_token stop)
{
    if (geteuid() == 0) // then the engine has no sandbox
        co_return QString();
    // A page in a window that is never shown counts as hidden, and would never draw its results. So the window is
    // shown, far outside of the screen.
    auto window = std::make_unique<QQuickWindow>();
    window->setFlags(Qt::BypassWindowManagerHint | Qt::WindowDoesNotAcceptFocus);
    window->setGeometry(-4000, -4000, 1, 1);
    auto view = WebEngineHost::makeView(*engine, QUrl(u"qrc:/Brillhaven/WebEngine/HiddenPageView.qml"_s));
    if (!view || stop.stop_requested())
        co_return QString();
    view->setParentItem(window->contentItem());
    window->show();

    HiddenPage page;
    page.m_view = view.get();
    connect(view.get(), SIGNAL(loaded()), &page, SLOT(readOnceSettled()));
    connect(view.get(), SIGNAL(ended(QString)), &page, SLOT(finish(QString)));
    DelayedWork limit;
    limit.start(*Platform::current().clock, hardStop, [&page] { page.finish({}); });
    // This ends the view at once: the program may be ending, and the view must not outlive the engine.
    const std::stop_callback onStop(stop, [&] {
        page.finish({});
        view.reset();
        window.reset();
    });
    QMetaObject::invokeMethod(view.get(), "open", Qt::QueuedConnection, Q_ARG(QUrl, url));
    co_await qCoro(&page, &HiddenPage::finished);
    co_return page.m_text.value_or(QString());
}

void HiddenPage::readOnceSettled()
{
    m_settle.start(*Platform::current().clock, settlingTime, [this] { QMetaObject::invokeMethod(m_view, "read"); });
}

void HiddenPage::finish(const QString &text)
{
    m_settle.cancel();
    if (m_text)
        return;
    m_text = text.trimmed();
    Q_EMIT finished();
}

#include "moc_HiddenPage.cpp"
