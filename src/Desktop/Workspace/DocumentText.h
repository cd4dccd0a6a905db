#pragma once

#include "Platform/Result.h"

#include <QTemporaryDir>

#include <stop_token>

/// PDFs and the documents of office programs. Other programs take their text out of them.
namespace DocumentText {

/// By its name.
bool isDocument(const QString &path);

struct Extracted
{
    QTemporaryDir folder; ///< goes with this
    QString file = {}; ///< the text; of a spreadsheet, each table as CSV
};

/// Fails with a sentence. An office document takes some seconds.
Result<Extracted, QString> extract(const QString &path, const std::stop_token &stop);

} // namespace DocumentText
