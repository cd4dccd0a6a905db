#pragma once

#include "App/AppState.h"
#include "Notch/AppForQml.h"
#include "Notch/Controls/AccessibleButton.h"

#include "Contrast.h"
#include "Support.h"
#include "TestPlatform.h"

#include <QDir>
#include <QQmlComponent>
#include <QQuickItem>
#include <QQuickWindow>
#include <QTest>

/// Shows QML in a window of its own, with an application state that the test prepares. A warning of QML fails the test.
class ViewStage
{
public:
    TestPlatform platform;
    AppState app;
    QQmlEngine engine;
    QQuickWindow window;

    ViewStage()
    {
        AppForQml::state = &app;
        AccessibleButton::install();
        engine.addImportPath(QStringLiteral("qrc:/"));
        QObject::connect(&engine, &QQmlEngine::warnings, &window, [](const QList<QQmlError> &warnings) {
            for (const QQmlError &warning : warnings)
                ADD_FAILURE() << warning.toString().toStdString();
        });
        window.setColor(QColor::fromRgbF(0.11F, 0.12F, 0.14F));
    }

    /// Shows an item, such as "SessionTag { text: 'LIVE' }", in a window of its size. The QML files of `tests/Notch`
    /// are types too.
    QQuickItem &show(const QByteArray &qml, QVariantMap properties = {})
    {
        QQmlComponent component(&engine);
        component.setData("import QtQuick; import QtQuick.Layouts; import Brillhaven; " + qml,
                          QUrl(QStringLiteral("qrc:/tests/Notch/Shown.qml")));
        properties.insert(QStringLiteral("parent"), QVariant::fromValue(window.contentItem()));
        m_item.reset(qobject_cast<QQuickItem *>(component.createWithInitialProperties(properties)));
        if (!m_item)
            throw std::runtime_error(component.errorString().toStdString());
        fitWindow();
        picture(); // layouts know their size only now
        fitWindow();
        window.show();
        window.requestActivate();
        EXPECT_TRUE(waitUntil([this] { return window.isActive(); }));
        picture();
        return *m_item;
    }

    /// The item of that `objectName`, also inside lists and open popovers; none if there is none.
    QQuickItem *find(const char *name) const { return findBelow(*window.contentItem(), QLatin1String(name)); }

    /// Not while it, or what it stands in, fades in or out.
    bool isOpaque(const char *name) const
    {
        const QQuickItem *item = find(name);
        while (item && item->opacity() == 1)
            item = item->parentItem();
        return !item;
    }

    QPoint centreOf(const char *name) const
    {
        const QQuickItem *item = find(name);
        if (!item)
            throw std::runtime_error(std::string("no item is named ") + name);
        return item->mapToScene(item->boundingRect().center()).toPoint();
    }

    void click(const char *name, Qt::MouseButton button = Qt::LeftButton) { QTest::mouseClick(&window, button, {}, centreOf(name)); }
    void press(Qt::Key key, Qt::KeyboardModifiers modifiers = {}) { QTest::keyClick(&window, key, modifiers); }

    QImage picture()
    {
        QCoreApplication::processEvents();
        return window.grabWindow();
    }

    /// As `pictures/NAME.png` beside the test program. All its texts must be readable.
    void savePicture(const QString &name)
    {
        const QImage shown = picture();
        for (const QString &text : Contrast::faintTexts(*window.contentItem(), shown, window.contentItem()->boundingRect()))
            ADD_FAILURE() << name.toStdString() << " shows a text too faintly. " << text.toStdString();
        const QDir folder(QCoreApplication::applicationDirPath() + QLatin1String("/pictures"));
        EXPECT_TRUE(folder.mkpath(QStringLiteral(".")) && shown.save(folder.filePath(name + QLatin1String(".png"))));
    }

private:
    void fitWindow() { window.resize(m_item->size().toSize().expandedTo({1, 1})); }

    static QQuickItem *findBelow(QQuickItem &item, QLatin1String name)
    {
        if (item.objectName() == name)
            return &item;
        for (QQuickItem *child : item.childItems()) {
            if (QQuickItem *found = findBelow(*child, name))
                return found;
        }
        return nullptr;
    }

    std::unique_ptr<QQuickItem> m_item;
};
