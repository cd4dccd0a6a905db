#include "Screen/ScreenCaptureService.h"

#include "Platform/Background.h"
#include "Platform/Facilities/ScreenCapture.h"
#include "Platform/Platform.h"
#include "Platform/Storage/Files.h"

#include <QBuffer>
#include <QDir>

#include <cmath>

using namespace Qt::StringLiterals;
using namespace ScreenCaptureService;

namespace {

struct Shot
{
    int screenIndex = 0;
    Screen screen;
    QRect pixels; ///< the screen's place on the desktop
    std::optional<QRectF> region; ///< in points from the screen's top left
    int maxLongEdge = 0;
    double quality = 0;
};

QImage downscale(const QImage &image, int limit)
{
    const int longEdge = std::max(image.width(), image.height());
    if (limit >= longEdge)
        return image;
    const auto shrunk = [&](int length) { return std::max(1, int(qint64(length) * limit / longEdge)); };
    return image.scaled(shrunk(image.width()), shrunk(image.height()), Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
}

Capture develop(const Shot &shot)
{
    using enum ScreenCapture::Pointer;
    const auto picture = Platform::current().screenCapture->picture(shot.pixels, shot.region ? Hidden : Shown);
    if (!picture)
        return CaptureError{picture.error()};

    QImage image = *picture;
    if (const auto &region = shot.region) {
        const double sx = image.width() / shot.screen.frame.width, sy = image.height() / shot.screen.frame.height;
        const QRect cut = image.rect()
            & QRect(int(sx * region->x()), int(sy * region->y()), int(std::ceil(sx * region->width())),
                    int(std::ceil(sy * region->height())));
        if (cut.width() < 2 || cut.height() < 2)
            return CaptureError{u"Crop failed"_s};
        image = image.copy(cut);
    }
    image = downscale(image, shot.maxLongEdge);
    QBuffer jpeg;
    if (!jpeg.open(QIODevice::WriteOnly) || !image.save(&jpeg, "JPEG", qRound(100 * shot.quality)))
        return CaptureError{u"JPEG encode failed"_s};
    return CaptureResult{jpeg.data(),      image.width(),    image.height(),
                         shot.screenIndex, shot.screen.name, shot.screen.frame};
}

QCoro::Task<Capture> capture(std::optional<QPointF> point, std::optional<Frame> region, int maxLongEdge, double quality)
{
    const Screens &screens = *Platform::current().screens;
    const QList<Screen> all = screens.all();
    if (all.isEmpty())
        co_return CaptureError{u"No displays available"_s};
    const auto holder =
        std::ranges::find_if(all, [&](const Screen &screen) { return point && screen.frame.contains(*point); });

    Shot shot{.screenIndex = holder == all.end() ? 0 : int(holder - all.begin()),
              .maxLongEdge = maxLongEdge,
              .quality = quality};
    shot.screen = all[shot.screenIndex];
    const QRectF place = screens.toQt(shot.screen.frame);
    shot.pixels = QRectF(place.topLeft(), place.size() * shot.screen.scale).toRect(); // Qt scales sizes, not places
    if (region) {
        shot.region = (screens.toQt(*region) & place).translated(-place.topLeft());
        if (shot.region->width() < 2 || shot.region->height() < 2)
            co_return CaptureError{u"Selection outside display"_s};
    }
    co_return co_await Background::ResultOf([shot] { return develop(shot); });
}

QString imageFolder()
{
    return Platform::current().folders.temporary + "/BrillhavenScreenshots"_L1;
}

Stored store(const QByteArray &jpeg, const QString &name)
{
    const QString &temporary = Platform::current().folders.temporary;
    const QString folder = imageFolder();
    for (const QString &each : {temporary, folder})
        QDir().mkdir(each, QFile::ReadOwner | QFile::WriteOwner | QFile::ExeOwner);
    // The chat may already show one of the same second.
    QString path = u"%1/%2.jpg"_s.arg(folder, name);
    for (int number = 2; QFile::exists(path); ++number)
        path = u"%1/%2-%3.jpg"_s.arg(folder, name, QString::number(number));
    if (const auto written = Files::replace(path, jpeg, Files::Readers::OwnerOnly); !written)
        return CaptureError{written.error().sentence};
    return path;
}

} // namespace

QCoro::Task<Capture> ScreenCaptureService::captureActiveDisplay(int maxLongEdge, double quality)
{
    return capture(Platform::current().screens->pointer(), std::nullopt, maxLongEdge, quality);
}

QCoro::Task<Capture> ScreenCaptureService::captureRegion(Frame region, int maxLongEdge, double quality)
{
    if (std::abs(region.width) < 4 || std::abs(region.height) < 4)
        co_return CaptureError{u"Selection too small"_s};
    co_return co_await capture(QPointF(region.midX(), region.midY()), region, maxLongEdge, quality);
}

QCoro::Task<Stored> ScreenCaptureService::writeTempImage(QCoro::Task<Capture> capturing, QString basename)
{
    const Capture captured = co_await capturing;
    if (!captured)
        co_return captured.error();
    const QString name = basename + u'-' + QString::number(Platform::current().clock->now().toSecsSinceEpoch());
    co_return co_await Background::ResultOf([jpeg = captured->jpegData, name] { return store(jpeg, name); });
}

void ScreenCaptureService::removeOldImages()
{
    QThreadPool::globalInstance()->start([folder = imageFolder(), limit = QDateTime::currentDateTimeUtc().addDays(-7)] {
        for (const QFileInfo &file : QDir(folder).entryInfoList({u"*.jpg"_s}, QDir::Files)) {
            if (file.lastModified() < limit)
                QFile::remove(file.filePath());
        }
    });
}
