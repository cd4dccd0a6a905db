#pragma once

#include "Platform/Facilities/Frame.h"
#include "Platform/Result.h"

#include <QByteArray>
#include <QCoroTask>
#include <QString>

/// Screenshots, small enough for a chat turn. The work is done off the main thread.
namespace ScreenCaptureService {

struct CaptureResult
{
    QByteArray jpegData;
    int width = 0;
    int height = 0;
    int screenIndex = 0;
    QString displayName;
    Frame screenFrame;
};

struct CaptureError
{
    QString description;
};

using Capture = Result<CaptureResult, CaptureError>;
/// The path of a file.
using Stored = Result<QString, CaptureError>;

/// The screen under the pointer, with the pointer. `quality` goes from 0 to 1.
[[nodiscard]] QCoro::Task<Capture> captureActiveDisplay(int maxLongEdge, double quality);
/// What all screens show of `region`. The result names the one that holds its middle.
[[nodiscard]] QCoro::Task<Capture> captureRegion(Frame region, int maxLongEdge, double quality);

/// Waits for a capture and stores it in a new file. One that failed hands its failure on.
[[nodiscard]] QCoro::Task<Stored> writeTempImage(QCoro::Task<Capture> capturing, QString basename);
/// Removes, without waiting, the stored ones that are a week old: not every system sweeps its temporary folder.
void removeOldImages();

} // namespace ScreenCaptureService
