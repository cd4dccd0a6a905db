#include "Screen/RegionScreenshotController.h"

#include "Platform/Facilities/ScreenCapture.h"
#include "Screen/ScreenCaptureService.h"
#include "Settings/ToolSettings.h"

#include "FakeKeys.h"
#include "FakeScreens.h"
#include "Support.h"
#include "TestPlatform.h"

#include <QFileInfo>
#include <QGuiApplication>
#include <QPainter>

using namespace Qt::StringLiterals;
using namespace std::chrono_literals;

namespace {

/// The left screen is black; the right one is white above and blue below.
struct TwoPictures : ScreenCapture
{
    Result<QImage, QString> picture(const QRect &area, Pointer) const override
    {
        QImage desktop(1200, 600, QImage::Format_RGB32);
        desktop.fill(Qt::black);
        QPainter painter(&desktop);
        painter.fillRect(400, 0, 800, 300, Qt::white);
        painter.fillRect(400, 300, 800, 300, Qt::blue);
        return desktop.copy(area);
    }
};

struct RegionScreenshot : testing::Test
{
    RegionScreenshot()
    {
        platform.use<TwoPictures>(platform.screenCapture);
        controller.onStatus = [this](const QString &text) { status = text; };
        controller.onCaptured = [this](const QString &path) { files << path; };
        controller.start();
    }

    void mouse(bool isDown, QPointF place)
    {
        screens.pointerPlace = place;
        Q_EMIT keys.buttonChanged(isDown);
    }

    TestPlatform platform;
    FakeKeys &keys = FakeKeys::installIn(platform);
    FakeScreens &screens = platform.use<FakeScreens>(
        platform.screens, QList<Screen>{{u"left"_s, {0, 0, 400, 300}}, {u"right"_s, {400, 0, 400, 300}, {}, 2}});
    RegionScreenshotController &controller = RegionScreenshotController::shared();
    QString status;
    QStringList files;
};

} // namespace

TEST_F(RegionScreenshot, takesTheBoxFromAllScreensOnceTheDimIsGone)
{
    keys.press(Key::leftControl);
    keys.press(Key::leftCommand);
    for (int shot = 0; shot < 2; ++shot) {
        mouse(true, {600, 290});
        EXPECT_EQ(QGuiApplication::topLevelWindows().size(), 2);
        mouse(false, {380, 190});
        EXPECT_TRUE(QGuiApplication::topLevelWindows().isEmpty());
        platform.time().advance(300ms);
        ASSERT_TRUE(waitUntil([&] { return files.size() > shot; }));
    }
    EXPECT_NE(files[0], files[1]);
    const QImage picture(files[0]);
    EXPECT_EQ(picture.size(), QSize(420, 210));
    EXPECT_LT(picture.pixelColor(5, 195).red(), 15);
    EXPECT_GT(picture.pixelColor(35, 195).red(), 240);
    EXPECT_FALSE(QFileInfo(files[0]).permissions() & QFile::ReadOther);
}

TEST_F(RegionScreenshot, aNewOneEndsThoseOfLastWeek)
{
    const auto takenDaysAgo = [this](int days) {
        QFile file(platform.folders.temporary + u"/BrillhavenScreenshots/%1.jpg"_s.arg(days));
        EXPECT_TRUE(QDir().mkpath(QFileInfo(file).path()) && file.open(QFile::WriteOnly));
        file.setFileTime(QDateTime::currentDateTimeUtc().addDays(-days), QFile::FileModificationTime);
        return file.fileName();
    };
    const QString recent = takenDaysAgo(6), old = takenDaysAgo(8);
    keys.press(Key::leftControl);
    keys.press(Key::leftCommand);
    mouse(true, {10, 10});
    mouse(false, {90, 90});
    platform.time().advance(300ms);
    ASSERT_TRUE(waitUntil([&] { return !files.isEmpty(); }));
    QThreadPool::globalInstance()->waitForDone();
    EXPECT_FALSE(QFile::exists(old));
    EXPECT_TRUE(QFile::exists(recent) && QFile::exists(files[0]));
}

TEST_F(RegionScreenshot, beginsOnlyWithBothLeftKeysAndEndsWithoutAPicture)
{
    using namespace Key;
    const struct { QList<KeyCode> held; std::function<void()> then; QString status; } cases[] = {
        {{leftControl}, [] {}, {}},
        {{rightControl, leftCommand}, [] {}, {}},
        {{leftControl, leftCommand, leftShift}, [] {}, {}},
        {{leftControl, leftCommand}, [&] { mouse(false, {17, 90}); }, u"Selection too small — drag a larger box"_s},
        {{leftControl, leftCommand}, [&] { EXPECT_TRUE(keys.tap(escape)); }, u"Screenshot cancelled"_s},
        {{leftControl, leftCommand}, [&] { keys.release(leftCommand); }, u"Screenshot cancelled"_s},
        {{leftControl, leftCommand}, [] { BrillhavenSettings::regionScreenshotEnabled.set(false); }, u"Drag to select · Esc cancels"_s},
    };
    for (const auto &[held, then, expected] : cases) {
        status.clear();
        for (const KeyCode key : held)
            keys.press(key);
        mouse(true, {10, 10});
        then();
        mouse(false, {90, 90});
        EXPECT_EQ(status, expected);
        EXPECT_TRUE(QGuiApplication::topLevelWindows().isEmpty());
        for (const KeyCode key : held)
            keys.release(key);
    }
}

TEST_F(RegionScreenshot, shrinksAScreenAndRefusesWhatIsOnNone)
{
    using namespace ScreenCaptureService;
    screens.pointerPlace = {500, 10};
    const Capture whole = wait(captureActiveDisplay(799, 0.7));
    ASSERT_TRUE(whole);
    EXPECT_EQ(QImage::fromData(*whole).size(), QSize(799, 599));
    EXPECT_EQ(wait(captureRegion({0, 0, 3, 100}, 99, 1)).error().description, u"Selection too small"_s);
    EXPECT_EQ(wait(captureRegion({-90, 0, 91, 50}, 99, 1)).error().description, u"Selection outside display"_s);
}
