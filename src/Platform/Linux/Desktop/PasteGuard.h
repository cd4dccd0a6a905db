#pragma once

#include <QObject>

/// Drops a paste into a text field of ours while the program that owns the text hangs. Qt would wait 25 seconds for it, and
/// the whole program with it.
class PasteGuard : public QObject
{
public:
    PasteGuard();

    bool eventFilter(QObject *receiver, QEvent *event) override;
};
