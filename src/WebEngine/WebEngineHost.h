#pragma once

#include "WebEngine/WebEnginePlugin.h"

#include <QQuickItem>

/// Makes all web views of the program. The first one starts the engine, which holds the main thread for a fifth of a
/// second.
namespace WebEngineHost {

/// Makes a view from a QML file whose root is a `WebEngineView`, with a profile of its own that keeps nothing. With
/// `files` its page reaches only these. None if the engine can't be loaded. The view must end before `engine` does.
std::unique_ptr<QQuickItem> makeView(QQmlEngine &engine, const QUrl &file, WebEnginePlugin::Files files = {});

} // namespace WebEngineHost
