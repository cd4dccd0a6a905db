#pragma once

#include <QString>

/// The clipboard.
class Pasteboard
{
public:
    virtual ~Pasteboard() = default;

    /// Takes the place of whatever it held.
    virtual void setText(const QString &) {}
};
