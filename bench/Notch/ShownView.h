#pragma once

#include "Notch/AppForQml.h"
#include "Notch/Window/FramePacer.h"

#include "TestPlatform.h"

#include <QEventLoop>
#include <QQuickView>

/// One of the island's views in a window of its own, with a state to prepare first.
struct ShownView
{
    TestPlatform platform;
    AppState app;
    QQuickView view;

    ShownView()
    {
        AppForQml::state = &app;
        new FramePacer(view); // as in the program's windows
    }

    void show(QLatin1String file, QSize size)
    {
        view.engine()->addImportPath(QStringLiteral("qrc:/"));
        view.setResizeMode(QQuickView::SizeRootObjectToView);
        view.resize(size);
        view.setSource(QUrl(QStringLiteral("qrc:/Brillhaven/Notch/") + file));
        view.show();
        awaitFrame();
    }

    void awaitFrame() { awaitFrame(view); }

    static void awaitFrame(QQuickWindow &window)
    {
        QEventLoop loop;
        // A frame that is already under way does not count.
        QObject::connect(&window, &QQuickWindow::afterAnimating, &loop,
                         [&] { QObject::connect(&window, &QQuickWindow::frameSwapped, &loop, &QEventLoop::quit); });
        window.update();
        loop.exec();
    }
};
