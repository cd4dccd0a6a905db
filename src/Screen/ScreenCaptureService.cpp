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
    QRect pixels; ///< of the desktop
    ScreenCapture::Pointer pointer = ScreenCapture::Pointer::Shown;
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
    const auto picture = Platform::current().screenCapture->picture(shot.pixels, shot.pointer);
    if (!picture)
        return CaptureError{picture.error()};

    QImage image = *picture;
    if (image.width() < 2 || image.height() < 2)
        return CaptureError{u"Crop failed"_s};
    image = downscale(image, shot.maxLongEdge);
    QBuffer jpeg;
    if (!jpeg.open(QIODevice::WriteOnly) || !image.save(&jpeg, "JPEG", qRound(100 * shot.quality)))
        return CaptureError{u"JPEG encode failed"_s};
    return CaptureResult{jpeg.data(),      image.width(),    image.height(),
                         shot.screenIndex, shot.screen.name, shot.screen.frame};
}

/// What a screen shows of `area`. Qt scales the sizes of screens, not their places.
QRect pixelsOf(const Screen &screen, const QRectF &area)
{
    const QRectF place = Platform::current().screens->toQt(screen.frame), part = area & place;
    const QPointF corner = place.topLeft() + (part.topLeft() - place.topLeft()) * screen.scale;
    return part.isEmpty() ? QRect() : QRectF(corner, part.size() * screen.scale).toAlignedRect();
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
              .pointer = region ? ScreenCapture::Pointer::Hidden : ScreenCapture::Pointer::Shown,
              .maxLongEdge = maxLongEdge,
              .quality = quality};
    shot.screen = all[shot.screenIndex];
    if (region) {
        for (const Screen &screen : all)
            shot.pixels |= pixelsOf(screen, screens.toQt(*region));
        if (shot.pixels.width() < 2 || shot.pixels.height() < 2)
            co_return CaptureError{u"Selection outside display"_s};
    } else {
        shot.pixels = pixelsOf(shot.screen, screens.toQt(shot.screen.frame));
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
