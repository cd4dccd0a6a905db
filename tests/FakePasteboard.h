/*
 * Keeps the last copied text in a field; whether it answers is a switch for all boards alike.
 */
#pragma once

#include "Platform/Facilities/Pasteboard.h"

class FakePasteboard : public Pasteboard
{
public:
    QString text;
    bool doesAnswer = true;

    void setText(const QString &copied) override { text = copied; }
    bool answers(Board) const override { return doesAnswer; }
};
