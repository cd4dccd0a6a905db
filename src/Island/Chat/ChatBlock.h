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

struct Bullets
{
    QStringList items;
    bool numbered = false;
    int firstNumber = 1;
    bool operator==(const Bullets &) const = default;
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
                               ChatBlocks::Table, ChatBlocks::Code>;
