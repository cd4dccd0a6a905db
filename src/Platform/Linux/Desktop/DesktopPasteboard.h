#pragma once

#include "Platform/Facilities/Pasteboard.h"
#include "Platform/Linux/Desktop/PasteGuard.h"

#include <stop_token>

/// X11's clipboard holds one item at most: several files are one list of addresses.
class DesktopPasteboard : public Pasteboard
{
public:
    DesktopPasteboard();

    void setText(const QString &text) override;
    bool answers(Board board) const override;
    std::optional<QList<Item>> items(Board board) const override;
    bool write(const QList<Item> &items, Board board) override;
    bool lend(const QString &text, const QList<Board> &boards, quint32 window, const std::function<bool()> &askForPaste,
              const std::stop_token &arrived) override;

private:
    std::stop_source m_end;
    PasteGuard m_guard{*this};
};
