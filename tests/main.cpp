#include <QGuiApplication>
#include <gtest/gtest.h>

int main(int argc, char **argv)
{
    // Unless asked to, tests never show a window or press a key on the user's desktop.
    qputenv("QT_QPA_PLATFORM", qEnvironmentVariableIsSet("TESTS_ON_DISPLAY") ? "xcb" : "offscreen");
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts); // the web engine crashes without it
    QGuiApplication application(argc, argv);
    testing::InitGoogleTest(&argc, argv);
    const int result = RUN_ALL_TESTS();
    QCoreApplication::sendPostedEvents(); // work that the last test has stopped ends here
    return result;
}
