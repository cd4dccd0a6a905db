#pragma once

#include "Platform/Field.h"

#include <QUuid>

/// A pair of the dictionary or a snippet, as its editor shows it.
struct ReplacementRow
{
    Q_GADGET
    FIELD(QString, id)
    FIELD(QString, spoken)
    FIELD(QString, written)

    bool operator==(const ReplacementRow &) const = default;

    /// Each text is put on one line.
    static ReplacementRow make(const QUuid &id, QString spoken, QString written);
};
