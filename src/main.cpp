#include "App/AppState.h"
#include "Platform/Platform.h"

#include <QGuiApplication>

int main(int argc, char **argv)
{
    QGuiApplication application(argc, argv);
    const auto platform = Platform::ofThisSystem();
    AppState state;
    return 0;
}
