#pragma once

#include "Platform/Pasteboard.h"

class FakePasteboard : public Pasteboard
{
public:
    QString text;

    void setText(const QString &copied) override { text = copied; }
};
