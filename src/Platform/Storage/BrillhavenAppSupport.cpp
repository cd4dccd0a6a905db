#include "Platform/Storage/BrillhavenAppSupport.h"

#include "Platform/Platform.h"

namespace {

struct TestingDirectory
{
    std::optional<QString> path;
};

} // namespace

static QString unresolvedApplicationSupportDirectory()
{
    const Folders &folders = Platform::current().folders;
    return folders.data.isEmpty() ? folders.temporary : folders.data;
}

std::optional<QString> &BrillhavenAppSupport::testingApplicationSupportDirectory()
{
    return Platform::current().shared<TestingDirectory>().path;
}

QString BrillhavenAppSupport::applicationSupportDirectory()
{
    const auto &testing = testingApplicationSupportDirectory();
    return testing ? *testing : unresolvedApplicationSupportDirectory();
}
