#include "App/Lists/KeyedListModel.h"

#include "Support.h"

using namespace Qt::StringLiterals;

namespace {

struct Letter
{
    QString id;
    QChar shown;
    bool operator==(const Letter &) const = default;
};

/// "B" is the row "b" with other content.
QList<Letter> letters(const QString &text)
{
    QList<Letter> list;
    for (const QChar letter : text)
        list << Letter{letter.toLower(), letter};
    return list;
}

} // namespace

TEST(KeyedListModel, tellsViewsOnlyWhatChanged)
{
    const struct { QString before, after, notices; } cases[] = {
        {u"abc"_s, u"abc"_s, u""_s},
        {u"abcdef"_s, u"abcDef"_s, u"~3"_s},
        {u"abc"_s, u"bcd"_s, u"-0:0+2"_s},
        {u"abcdef"_s, u"ad"_s, u"-4:5-1:2#"_s},
        {u"abc"_s, u"Cab"_s, u"2>0~0"_s},
        {u""_s, u"ab"_s, u"+0+1#"_s},
        {u"ab"_s, u""_s, u"-0:1#"_s},
        {u"aab"_s, u"ba"_s, u"2>0-2:2#"_s},
        {u"ab"_s, u"aba"_s, u"+2#"_s},
    };
    for (const auto &[before, after, expected] : cases) {
        KeyedListModel model;
        model.assign(letters(before));
        QString notices;
        using M = KeyedListModel;
        QObject::connect(&model, &M::modelReset, [&] { notices += u"reset"_s; });
        QObject::connect(&model, &M::countChanged, [&] { notices += u'#'; });
        QObject::connect(&model, &M::dataChanged, [&](const QModelIndex &row) { notices += u"~%1"_s.arg(row.row()); });
        QObject::connect(&model, &M::rowsInserted, [&](const QModelIndex &, int row) { notices += u"+%1"_s.arg(row); });
        QObject::connect(&model, &M::rowsRemoved,
                         [&](const QModelIndex &, int first, int last) { notices += u"-%1:%2"_s.arg(first).arg(last); });
        QObject::connect(&model, &M::rowsMoved, [&](const QModelIndex &, int from, int, const QModelIndex &, int to) {
            notices += u"%1>%2"_s.arg(from).arg(to);
        });

        model.assign(letters(after));

        QString shown;
        for (int row = 0; row < model.count(); ++row)
            shown += model.index(row).data(M::ItemRole).value<Letter>().shown;
        EXPECT_EQ(shown, after);
        EXPECT_EQ(notices, expected) << after.toStdString();
    }
}
