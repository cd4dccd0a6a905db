#pragma once

#include <QStringList>

/// Models don't write strict markdown: they use other bullets, forget blank lines and the fence around code, and leave
/// code in the middle of a sentence, where its signs would count as emphasis.
struct MarkdownDialect
{
    struct Item
    {
        QString marker;
        int level = 0;
        bool isFirst = false; ///< of its list
    };

    /// Beside what begins or ends emphasis. Without a space there, "**「名前」**です" has none for a strict reader.
    static constexpr QChar edge = u'\x1680';

    /// The same in strict markdown. All of its items stand in flat lists, and `items` tells the rest of them in turn. So
    /// does `codes`, as the parser would make spaces of tabs.
    static MarkdownDialect strict(const QString &text);

    QString text;
    QList<Item> items;
    QList<QStringList> codes;
};
