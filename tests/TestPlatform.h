#pragma once

#include "Platform/Platform.h"

#include "ManualClock.h"

#include <QTemporaryDir>

struct TestPlace
{
    QTemporaryDir place; ///< outlives the platform, whose services may save something when they end
};

/// A desktop of the test's own: time stands still, folders are new and empty, preferences and secrets are kept in
/// memory, and nothing runs. A test puts its own facility in the place of one that it needs to answer more.
class TestPlatform : private TestPlace, public Platform
{
public:
    TestPlatform() : Platform(std::make_unique<ManualClock>())
    {
        const auto below = [this](const char *name) { return place.filePath(QLatin1String(name)); };
        folders = {.home = place.path(),
                   .settings = below("settings"),
                   .data = below("data"),
                   .logs = below("logs"),
                   .temporary = below("temporary")};
        bundle.identifier = QStringLiteral("com.corvanel.brillhaven");
    }

    /// `auto &windows = platform.use<FakeWindows>(platform.windows);`
    template<typename Fake, typename Facility, typename... Arguments>
    Fake &use(std::unique_ptr<Facility> &facility, Arguments &&...arguments)
    {
        facility = std::make_unique<Fake>(std::forward<Arguments>(arguments)...);
        return static_cast<Fake &>(*facility);
    }

    ManualClock &time() { return static_cast<ManualClock &>(*clock); }
};
