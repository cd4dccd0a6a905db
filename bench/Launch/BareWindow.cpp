#include <QGuiApplication>
#include <QQuickView>
#include <QScreen>

#include <csignal>
#include <unistd.h>

/// The least that shows a dark rectangle at the top of the screen, in a transparent window like the island's.
int main(int argc, char **argv)
{
    std::signal(SIGTERM, [](int) { _exit(0); });
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts); // as the web engine needs it
    QGuiApplication application(argc, argv);
    QQuickView window;
    window.setFlags(Qt::Window | Qt::FramelessWindowHint | Qt::BypassWindowManagerHint);
    window.setColor(Qt::transparent);
    window.setResizeMode(QQuickView::SizeRootObjectToView);
    window.setSource(QUrl(QStringLiteral("qrc:/BareWindow/Launch/BareWindow.qml")));
    window.setGeometry(application.primaryScreen()->geometry());
    window.show();
    return application.exec();
}
