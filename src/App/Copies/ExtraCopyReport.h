#pragma once

#include "App/Copies/InstallPathPolicy.h"

#include <QStringList>

/// The running copies of the program.
struct ExtraCopyReport
{
    QString selfPath;
    InstallPathKind selfKind = InstallPathKind::Unpackaged;
    QStringList extras; ///< where the others are, without the preferred one

    bool operator==(const ExtraCopyReport &) const = default;
};
