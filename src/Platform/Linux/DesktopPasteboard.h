#pragma once

#include "Platform/Pasteboard.h"

/// X11 knows one item at most: several files are one list of addresses.
class DesktopPasteboard : public Pasteboard
{
public:
    void setText(const QString &text) override;
    std::optional<QList<Item>> items(Board board) const override;
    bool write(const QList<Item> &items, Board board) override;
};
