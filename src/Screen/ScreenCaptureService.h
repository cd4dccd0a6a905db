#pragma once

#include "Platform/Facilities/Frame.h"
#include "Platform/Result.h"

#include <QByteArray>
#include <QCoroTask>
#include <QString>

/// Screenshots, small enough to be sent with a question. The work is done off the main thread.
namespace ScreenCaptureService {

struct CaptureError
{
    QString description;
};

/// A JPEG.
using Capture = Result<QByteArray, CaptureError>;
/// The path of a file.
using Stored = Result<QString, CaptureError>;

/// The screen under the pointer, with the pointer. `quality` goes from 0 to 1.
[[nodiscard]] QCoro::Task<Capture> captureActiveDisplay(int maxLongEdge, double quality);
/// What all screens show of `region`.
[[nodiscard]] QCoro::Task<Capture> captureRegion(Frame region, int maxLongEdge, double quality);

/// Waits for a capture and stores it in a new file. A failed capture gives its own failure.
[[nodiscard]] QCoro::Task<Stored> writeTempImage(QCoro::Task<Capture> capturing, QString basename);
/// Removes, in the background, stored pictures that are a week old: not every system cleans its temporary folder.
void removeOldImages();

} // namespace ScreenCaptureService
