#pragma once

#include <QString>

/// How HTML and Markdown write characters.
namespace HtmlEntity {

/// What "&euro;" or "&#8364;" stands for; itself, if that is unknown.
QString character(const QString &entity);
QString decoded(const QString &text);

} // namespace HtmlEntity
