/*
 * Hands addresses, files and command lines over to other programs of the desktop.
 */
#pragma once

#include "Platform/Facilities/Opener.h"

class DesktopOpener : public Opener
{
public:
    bool open(const QUrl &url) override;
    bool reveal(const QStringList &paths) override;
    bool runInTerminal(const QString &program, const QStringList &arguments) override;
};
