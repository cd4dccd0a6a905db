#pragma once

#include <QString>

/// The language setting in the forms that the engines take. Nothing, "auto" and all kinds of English are English.
namespace DictationLanguage {

/// "pt_BR" becomes "pt-BR".
QString speechLocale(const QString &code);
/// "pt_BR" becomes "pt".
QString whisperCode(const QString &code);

} // namespace DictationLanguage
