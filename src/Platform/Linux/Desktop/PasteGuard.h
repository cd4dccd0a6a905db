#pragma once

#include "Platform/Facilities/Pasteboard.h"

#include <QObject>

/// Keeps Brillhaven's text fields from waiting for a hung program that owns the text on the clipboard: a paste by key
/// or button is dropped then, and the fields don't ask at each change.
class PasteGuard : public QObject
{
public:
    explicit PasteGuard(const Pasteboard &pasteboard);

    bool eventFilter(QObject *receiver, QEvent *event) override;

private:
    const Pasteboard &m_pasteboard;
};
