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
    QRect pixels; ///< the part of the desktop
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
    return jpeg.data();
}

/// The pixels of the part of `area` that a screen shows. Qt scales the sizes of screens, not their places.
QRect pixelsOf(const Screen &screen, const QRectF &area)
{
    const QRectF place = Platform::current().screens->toQt(screen.frame), part = area & place;
    const QPointF corner = place.topLeft() + (part.topLeft() - place.topLeft()) * screen.scale;
    return part.isEmpty() ? QRect() : QRectF(corner, part.size() * screen.scale).toAlignedRect();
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
    // The chat may already show a picture of the same second, whose name would be the same.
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
    const Screens &screens = *Platform::current().screens;
    const QList<Screen> all = screens.all();
    if (all.isEmpty())
        co_return CaptureError{u"No displays available"_s};
    const auto pointer = screens.pointer();
    const auto holder =
        std::ranges::find_if(all, [&](const Screen &screen) { return pointer && screen.frame.contains(*pointer); });
    const Screen &shown = holder == all.end() ? all.first() : *holder;
    const Shot shot{pixelsOf(shown, screens.toQt(shown.frame)), ScreenCapture::Pointer::Shown, maxLongEdge, quality};
    co_return co_await Background::ResultOf([shot] { return develop(shot); });
}

QCoro::Task<Capture> ScreenCaptureService::captureRegion(Frame region, int maxLongEdge, double quality)
{
    if (std::abs(region.width) < 4 || std::abs(region.height) < 4)
        co_return CaptureError{u"Selection too small"_s};
    const Screens &screens = *Platform::current().screens;
    Shot shot{{}, ScreenCapture::Pointer::Hidden, maxLongEdge, quality};
    for (const Screen &screen : screens.all())
        shot.pixels |= pixelsOf(screen, screens.toQt(region));
    if (shot.pixels.width() < 2 || shot.pixels.height() < 2)
        co_return CaptureError{u"Selection outside display"_s};
    co_return co_await Background::ResultOf([shot] { return develop(shot); });
}

QCoro::Task<Stored> ScreenCaptureService::writeTempImage(QCoro::Task<Capture> capturing, QString basename)
{
    const Capture captured = co_await capturing;
    if (!captured)
        co_return captured.error();
    const QString name = basename + u'-' + QString::number(Platform::current().clock->now().toSecsSinceEpoch());
    co_return co_await Background::ResultOf([jpeg = *captured, name] { return store(jpeg, name); });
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
