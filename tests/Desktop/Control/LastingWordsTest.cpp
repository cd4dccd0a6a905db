#include "Desktop/Control/LastingWords.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(LastingWords, areThoseThatDoNotGoOnChanging)
{
    const struct { QString before; QStringList looks; bool areSame; } cases[] = {
        {u"[D: 1.3 MiB/s] Loader"_s, {u"[D: 8 MiB/s] Loader"_s, u"[D: 9.1 MiB/s] Loader"_s, u"[D: 7.2 MiB/s] Loader"_s}, true},
        {u"Chat"_s, {u"Ann says hi - Chat"_s, u"Chat"_s, u"Ann says hi - Chat"_s}, true},
        {u"Ann says hi - Chat"_s, {u"Chat"_s, u"Ann says hi - Chat"_s, u"Chat"_s}, true},
        {u"Pay 10 to Ann, 9 s left"_s, {u"Pay 10 to Ann, 5 s left"_s, u"Pay 10 to Ann, 4 s left"_s, u"Pay 10 to Ann, 3 s left"_s}, true},
        {u"Pay 10 to Ann, 9 s left"_s, {u"Pay 10 to Bob, 5 s left"_s, u"Pay 10 to Bob, 4 s left"_s, u"Pay 10 to Bob, 3 s left"_s}, false},
        {u"Pay 10 to Ann, 9 s left"_s, {u"Pay 10 to, 5 s left"_s, u"Pay 10 to, 4 s left"_s, u"Pay 10 to, 3 s left"_s}, false},
        {u"Ann pays Bob 1"_s, {u"Bob pays Ann 2"_s, u"Bob pays Ann 3"_s, u"Bob pays Ann 4"_s}, false},
        {u"Ape.jpg"_s, {u"Cat.jpg"_s, u"Cat.jpg"_s, u"Cat.jpg"_s}, false}, // a slide show
        {u"Ape.jpg"_s, {u"Cat.jpg"_s, u"Dog.jpg"_s, u"Dog.jpg"_s}, false},
        {u"Ape.jpg"_s, {u"Cat.jpg"_s, u"Cat.jpg"_s, u"Dog.jpg"_s}, false},
    };
    for (const auto &[before, looks, areSame] : cases)
        EXPECT_EQ(LastingWords::areSame(before, looks), areSame) << before.toStdString() << " " << looks.first().toStdString();
}
