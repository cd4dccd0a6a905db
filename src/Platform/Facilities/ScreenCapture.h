#pragma once

#include "Platform/Result.h"

#include <QImage>
#include <QRect>
#include <QString>

/// The pixels of the screens. Not for the main thread.
class ScreenCapture
{
public:
    enum class Pointer { Hidden, Shown };

    virtual ~ScreenCapture() = default;

    /// `area` is in pixels from the desktop's top left. A failure is a sentence for the user.
    virtual Result<QImage, QString> picture(const QRect & /*area*/, Pointer) const
    {
        return QStringLiteral("This desktop does not let programs see the screen");
    }
};
