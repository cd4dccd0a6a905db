#include "Island/Chat/ChatEdit.h"

#include "Support.h"

TEST(ChatEdit, leadsToTheWantedLinesAndWritesFew)
{
    // Each letter stands for a line of text.
    const struct { const char *shown, *wanted; int written; } cases[] = {
        {"", "abc", 3},
        {"abc", "", 0},
        {"abc", "abXY", 2},
        {"abc", "Xabc", 2},
        {"abc", "bc", 1},
        {"aaaa", "aaaaaa", 2},
        {"abcdefghijkl", "XgYbcdefghijZ", 4},
        {"aaaaaaaaaaab", "XaaaaaaaaaaY", 12},
    };
    const auto linesOf = [](const char *letters) {
        QList<ChatLine> lines;
        for (const QChar letter : QString::fromLatin1(letters))
            lines << ChatLine{ChatLine::Style::Item, QString(letter)};
        return lines;
    };
    for (const auto &row : cases) {
        SCOPED_TRACE(&row - cases);
        QList<ChatLine> shown = linesOf(row.shown);
        const QList<ChatLine> wanted = linesOf(row.wanted);
        qsizetype written = 0;
        for (int step = 0; step < 10 && shown != wanted; ++step) {
            const ChatEdit edit = ChatEdit::towards(wanted, shown);
            shown = shown.first(edit.first) + edit.lines + shown.mid(edit.first + edit.removed);
            written += edit.lines.size();
        }
        EXPECT_TRUE(shown == wanted);
        EXPECT_LE(written, row.written);
    }
}
