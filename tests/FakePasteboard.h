#pragma once

#include "Platform/Facilities/Pasteboard.h"

class FakePasteboard : public Pasteboard
{
public:
    QString text;

    void setText(const QString &copied) override { text = copied; }
};
