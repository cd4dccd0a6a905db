#pragma once

#include "Platform/Pasteboard.h"

#include <QClipboard>
#include <QGuiApplication>

class DesktopPasteboard : public Pasteboard
{
public:
    void setText(const QString &text) override { QGuiApplication::clipboard()->setText(text); }
};
