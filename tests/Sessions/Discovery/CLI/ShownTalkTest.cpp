#include "Sessions/Discovery/CLI/ShownTalk.h"

#include "Platform/Facilities/Terminals.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(ShownTalk, isTheOneWhoseLastPromptStandsLowest)
{
    const auto talk = [](const QString &name, const QString &prompt) {
        return ShownTalk::Talk{name, {{.isUser = true, .text = prompt}, {.text = u"Fine, it is done."_s}}};
    };
    const QList<ShownTalk::Talk> talks{talk(u"geese"_s, u"say hello to the geese"_s), talk(u"bees"_s, u"continue"_s), talk(u"ants"_s, u"ok"_s)};
    const struct { QStringList rows; std::optional<QString> name; } cases[] = {
        {{u" say hello to"_s, u" the geese"_s, u" Fine, it is done."_s}, u"geese"_s},
        {{u"  ┃  continue"_s, u"     Fine, it is done."_s}, u"bees"_s},
        {{u" say hello to the geese"_s, u" ✓ New session started"_s, u"────"_s}, u""_s},
        {{u" ✓ New session started"_s, u" continue"_s, u"────"_s}, u"bees"_s},
        {{u"        ┃  Ask anything… \"Fix broken tests\""_s}, u""_s},
        {{u"  █▀▀█ █▀▀█ █▀▀█ █▀▀▄ █▀▀▀ █▀▀█ █▀▀█ █▀▀█"_s, u"        ┃  "_s}, u""_s},
        {{u" the end of a long answer, ok"_s}, std::nullopt},
        {{u"› say hello to the geese"_s, u"• Fine."_s, u"› ok"_s, u"• Fine, it is done."_s}, u"ants"_s},
    };
    for (const auto &[rows, name] : cases)
        EXPECT_EQ(ShownTalk::on({rows}, talks), name) << rows.join(u'\n').toStdString();
}
