#include "Voice/Engines/DictationLanguage.h"

#include "Platform/Text.h"

using namespace Qt::StringLiterals;

QString DictationLanguage::speechLocale(const QString &code)
{
    QString locale = code.trimmed().replace(u'_', u'-');
    if (Text::isAmong(locale.toLower(), {u"", u"auto"}) || locale == "en"_L1 || locale.startsWith("en-"_L1))
        return u"en-US"_s;
    return locale;
}

QString DictationLanguage::whisperCode(const QString &code)
{
    const QString lower = code.trimmed().toLower();
    if (lower.isEmpty() || lower == "auto"_L1 || lower.startsWith("en"_L1))
        return u"en"_s;
    return QString(lower).replace(u'_', u'-').split(u'-', Qt::SkipEmptyParts).value(0, lower);
}
