#include "Dictation/Take/DictatedText.h"
#include "Dictation/Text/DictionaryStore.h"
#include "Dictation/Text/SnippetStore.h"
#include "Platform/Storage/Files.h"

#include "Support.h"
#include "TestPlatform.h"

using namespace Qt::StringLiterals;

TEST(DictatedText, leavesOrdinaryWordsAsTheyWereSaid)
{
    const TestPlatform platform;
    const auto typed = [](const QString &heard, bool stripsFillers) {
        return DictatedText::prepared(heard, {.stripLightFillers = stripsFillers}, DictionaryStore::shared(),
                                      SnippetStore::shared()).text;
    };
    const QByteArray sentences = Files::read(u":/tests/Dictation/Text/DictatedSentences.txt"_s).value();
    for (const QString &line : QString::fromUtf8(sentences).split(u'\n', Qt::SkipEmptyParts)) {
        if (line.startsWith(u'#'))
            continue;
        QStringList columns = line.split(u'|');
        for (QString &column : columns)
            column = column.trimmed();
        const QString heard = columns.first();
        const QString terminal = columns.value(1).isEmpty() ? heard : columns[1];
        EXPECT_EQ(typed(heard, false), terminal);
        EXPECT_EQ(typed(heard, true), columns.value(2).isEmpty() ? terminal : columns[2]);
    }
}
