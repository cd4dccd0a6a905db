#include <QGuiApplication>
#include <gtest/gtest.h>

// The leak checker's, where the tests are built with one.
extern "C" [[gnu::weak]] void __lsan_disable();
extern "C" [[gnu::weak]] void __lsan_enable();

int main(int argc, char **argv)
{
    // Unless asked to, tests never show a window or press a key on the user's desktop.
    qputenv("QT_QPA_PLATFORM", qEnvironmentVariableIsSet("TESTS_ON_DISPLAY") ? "xcb" : "offscreen");
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts); // the web engine crashes without it
    // On some processors Mesa keeps what it has read about their caches, and no test would even be listed.
    if (__lsan_disable)
        __lsan_disable();
    QGuiApplication application(argc, argv);
    if (__lsan_enable)
        __lsan_enable();
    testing::InitGoogleTest(&argc, argv);
    const int result = RUN_ALL_TESTS();
    QCoreApplication::sendPostedEvents(); // work that the last test has stopped ends here
    return result;
}
