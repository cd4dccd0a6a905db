#pragma once

#include <QStringList>

#include <variant>

/// A text in which code, emphasis and links are marked.
struct MarkedText
{
    struct Mark
    {
        enum class Kind { Code, Strong, Emphasis, Struck, Link };

        Kind kind;
        qsizetype start;
        qsizetype length;
        QString url = {}; ///< as it was written: a view opens only what is safe to open

        bool operator==(const Mark &) const = default;
    };

    MarkedText(QString text = {}, QList<Mark> marks = {}) : text(std::move(text)), marks(std::move(marks)) {}

    QString text;
    QList<Mark> marks;

    bool operator==(const MarkedText &) const = default;
};

/// The pieces that an answer is made of.
namespace ChatBlocks {

struct Lead
{
    MarkedText text;
    bool operator==(const Lead &) const = default;
};

struct Heading
{
    MarkedText text;
    bool operator==(const Heading &) const = default;
};

struct Paragraph
{
    MarkedText text;
    bool operator==(const Paragraph &) const = default;
};

struct Item
{
    MarkedText text;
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
    QList<MarkedText> lines;
    bool operator==(const Quote &) const = default;
};

struct Table
{
    QList<MarkedText> headers;
    QList<QList<MarkedText>> rows; ///< of any length
    bool operator==(const Table &) const = default;
};

struct Code
{
    QStringList lines;
    QString language = {}; ///< that its fence names
    bool operator==(const Code &) const = default;
};

} // namespace ChatBlocks

using ChatBlock = std::variant<ChatBlocks::Lead, ChatBlocks::Heading, ChatBlocks::Paragraph, ChatBlocks::Bullets,
                               ChatBlocks::Quote, ChatBlocks::Table, ChatBlocks::Code>;
