#pragma once

#include "Platform/Facilities/Pasteboard.h"

#include <QObject>

/// Keeps our text fields from waiting for a program that hangs and owns the text on the clipboard: a paste by key or
/// button is dropped then, and they don't ask at each change.
class PasteGuard : public QObject
{
public:
    explicit PasteGuard(const Pasteboard &pasteboard);

    bool eventFilter(QObject *receiver, QEvent *event) override;

private:
    const Pasteboard &m_pasteboard;
};
