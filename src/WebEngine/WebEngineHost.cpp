#include "WebEngine/WebEngineHost.h"

#include "Companion/Avatars/AvatarAssets.h"
#include "Platform/HarmlessQtMessages.h"
#include "Platform/Log.h"
#include "Platform/Platform.h"
#include "Platform/Storage/BrillhavenResourceBundle.h"

#include <QPluginLoader>
#include <QQmlComponent>

#include <unistd.h>

using namespace Qt::StringLiterals;

static bool isStartUpChatter(const QMessageLogContext &context, QtMsgType type, const QString &message)
{
    const bool isReport = type == QtInfoMsg && qstrcmp(context.category, "qt.webenginecontext") == 0;
    return isReport || message.contains("is neither a QObject"_L1);
}

static WebEnginePlugin *start()
{
    const auto resources = BrillhavenResourceBundle::locate(Platform::current().bundle);
    if (!resources)
        return nullptr;
    QPluginLoader loader(resources->resourceFolder + "/WebEngine.so"_L1);
    auto *plugin = qobject_cast<WebEnginePlugin *>(loader.instance());
    if (!plugin) {
        log("[WebEngine] not available: "_L1 + loader.errorString());
        return nullptr;
    }
    dropHarmlessQtMessages<isStartUpChatter>();
    plugin->start(AvatarAssets::scheme.latin1());

    // Without a graphics card there is no WebGL unless the blocklist is ignored. As root the engine has no sandbox,
    // and ends the whole program unless told so.
    constexpr auto variable = "QTWEBENGINE_CHROMIUM_FLAGS";
    const QByteArray usersFlags = qgetenv(variable);
    qputenv(variable, usersFlags + " --ignore-gpu-blocklist --log-level=3" + (geteuid() == 0 ? " --no-sandbox" : ""));
    plugin->makeProfile({}); // the first one starts the engine
    if (usersFlags.isEmpty()) // these flags are not for the programs that Brillhaven starts
        qunsetenv(variable);
    else
        qputenv(variable, usersFlags);
    return plugin;
}

std::unique_ptr<QQuickItem> WebEngineHost::makeView(QQmlEngine &engine, const QUrl &file, WebEnginePlugin::Files files)
{
    static WebEnginePlugin *plugin = nullptr; // the engine can't be ended and started again
    if (!plugin && !(plugin = start()))
        return nullptr;
    std::unique_ptr<QObject> profile = plugin->makeProfile(std::move(files));
    QQmlComponent component(&engine, file);
    const QVariantMap properties{{u"profile"_s, QVariant::fromValue(profile.get())}};
    std::unique_ptr<QQuickItem> view(
        component.isReady() ? qobject_cast<QQuickItem *>(component.createWithInitialProperties(properties)) : nullptr);
    if (view)
        profile.release()->setParent(view.get()); // the profile must outlive the page
    else
        log("[WebEngine] no view: "_L1 + component.errorString());
    return view;
}

#ifdef __clang__
#if __has_feature(address_sanitizer)
// The engine deletes objects by another size than it made them with. The engine and the player for videos keep some
// objects for good, which would be reported as leaks.
extern "C" const char *__asan_default_options()
{
    return "new_delete_type_mismatch=0";
}

extern "C" const char *__lsan_default_options()
{
    return "print_suppressions=0";
}

extern "C" const char *__lsan_default_suppressions()
{
    return "leak:libQt6WebEngineCore.so\nleak:libfontconfig.so\nleak:libudev.so\nleak:libavutil.so\n"
           "leak:<unknown module>\n"; // the graphics driver, which is unloaded by then
}
#endif
#endif
