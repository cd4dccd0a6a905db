#pragma once

#include <QStringList>

#include <variant>

/// The pieces that a reply is made of.
namespace ChatBlocks {

struct Lead
{
    QString text;
    bool operator==(const Lead &) const = default;
};

struct Heading
{
    QString text;
    bool operator==(const Heading &) const = default;
};

struct Paragraph
{
    QString text;
    bool operator==(const Paragraph &) const = default;
};

struct Item
{
    QString text;
    QString marker = QStringLiteral("•"); ///< or the number that stands there
    int level = 0; ///< 1 in a list within a list
    bool operator==(const Item &) const = default;
};

struct Bullets
{
    QList<Item> items;
    bool operator==(const Bullets &) const = default;
};

struct Quote
{
    QStringList lines;
    bool operator==(const Quote &) const = default;
};

struct Table
{
    QStringList headers;
    QList<QStringList> rows; ///< of any length
    bool operator==(const Table &) const = default;
};

struct Code
{
    QStringList lines;
    bool operator==(const Code &) const = default;
};

} // namespace ChatBlocks

using ChatBlock = std::variant<ChatBlocks::Lead, ChatBlocks::Heading, ChatBlocks::Paragraph, ChatBlocks::Bullets,
                               ChatBlocks::Quote, ChatBlocks::Table, ChatBlocks::Code>;
