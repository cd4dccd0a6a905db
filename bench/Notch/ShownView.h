#pragma once

#include "Notch/AppForQml.h"

#include "TestPlatform.h"

#include <QEventLoop>
#include <QQuickView>

/// One of the island's views in a window of its own, with a state to prepare first.
struct ShownView
{
    TestPlatform platform;
    AppState app;
    QQuickView view;

    ShownView() { AppForQml::state = &app; }

    void show(QLatin1String file, QSize size)
    {
        view.engine()->addImportPath(QStringLiteral("qrc:/"));
        view.setResizeMode(QQuickView::SizeRootObjectToView);
        view.resize(size);
        view.setSource(QUrl(QStringLiteral("qrc:/Brillhaven/Notch/") + file));
        view.show();
        awaitFrame();
    }

    void awaitFrame()
    {
        QEventLoop loop;
        QObject::connect(&view, &QQuickView::frameSwapped, &loop, &QEventLoop::quit);
        view.update();
        loop.exec();
    }
};
