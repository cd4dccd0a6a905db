#include "Dictation/Text/SpellingDictionary.h"

#include <QLocale>
#include <QStandardPaths>
#include <QStringConverter>

#include <hunspell/hunspell.hxx>

using namespace Qt::StringLiterals;

SpellingDictionary::SpellingDictionary() = default;

SpellingDictionary::~SpellingDictionary() = default;

Hunspell *SpellingDictionary::dictionary(const QString &language)
{
    if (const auto read = m_read.constFind(language); read != m_read.cend())
        return read->get();
    const QString name = "hunspell/"_L1 + QLocale(language).name(); // "de" becomes "de_DE"
    const QString rules = QStandardPaths::locate(QStandardPaths::GenericDataLocation, name + ".aff"_L1);
    const QString words = QStandardPaths::locate(QStandardPaths::GenericDataLocation, name + ".dic"_L1);
    auto &read = m_read[language];
    if (!rules.isEmpty() && !words.isEmpty())
        read = std::make_shared<Hunspell>(rules.toLocal8Bit(), words.toLocal8Bit());
    return read.get();
}

bool SpellingDictionary::beginsSmall(const QString &word, const QString &language)
{
    const std::scoped_lock use(m_use);
    Hunspell *dictionary = this->dictionary(language);
    if (!dictionary)
        return false;
    const std::string &encoding = dictionary->get_dict_encoding();
    QStringEncoder encode(encoding.c_str());
    QStringDecoder decode(encoding.c_str());
    if (!encode.isValid() || !decode.isValid())
        return false;
    const QByteArray encoded = encode(word);
    const std::vector<std::string> stems = dictionary->stem(encoded.toStdString());
    return !stems.empty() && std::ranges::all_of(stems, [&](const std::string &stem) {
        const QString text = decode(QByteArrayView(stem));
        return !text.isEmpty() && text.front().isLower();
    });
}
