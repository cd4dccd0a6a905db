#include "Settings/WakePhraseUtil.h"

#include "Platform/Expression.h"

using namespace Qt::StringLiterals;

QString WakePhraseUtil::normalize(const QString &text)
{
    static const Expression accentOrApostrophe(uR"([\x{300}-\x{36f}'’`])");
    static const Expression betweenWords(uR"([^\p{L}\p{M}\p{N}]+)");

    QString form = text.normalized(QString::NormalizationForm_D).remove(accentOrApostrophe);
    form = form.normalized(QString::NormalizationForm_C).toLower().replace(betweenWords, u" "_s).trimmed();

    for (const auto greeting : {"hey"_L1, "hi"_L1, "ok"_L1, "okay"_L1, "brill"_L1}) {
        for (const auto &name : {u"vessa"_s, u"vessel"_s})
            form.replace(greeting + name, greeting + u" vessel"_s);
    }
    form.replace(" vessa"_L1, " vessel"_L1).replace("vessa "_L1, "vessel "_L1);
    return form == "vessa"_L1 ? u"vessel"_s : form;
}

QStringList WakePhraseUtil::parsePhraseList(const QString &text)
{
    static const Expression separator(uR"([,;]|(?<!\r)\n)");

    QStringList phrases;
    for (const QString &piece : text.split(separator)) {
        if (const QString phrase = piece.trimmed(); !phrase.isEmpty())
            phrases << phrase;
    }
    return phrases;
}
