#pragma once

#include "WebEngine/WebEnginePlugin.h"

#include <QQuickItem>

/// The one way to a web view. The first one starts the engine, which holds the main thread for a fifth of a second.
namespace WebEngineHost {

/// Makes the QML file, whose root is a `WebEngineView`, with a profile of its own that keeps nothing. With `files` it
/// is shut in with them. None if the engine can't be had. The view must end before `engine` does.
std::unique_ptr<QQuickItem> makeView(QQmlEngine &engine, const QUrl &file, WebEnginePlugin::Files files = {});

} // namespace WebEngineHost
