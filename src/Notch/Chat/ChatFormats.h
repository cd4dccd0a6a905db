#pragma once

#include "Island/Chat/ChatSection.h"

#include <QTextFormat>

/// The formats of a reply's lines. Only headings and list markers follow the text scale.
namespace ChatFormats {

inline constexpr double lineSpacing = 2;

QTextBlockFormat block(const ChatLine &line);
QTextCharFormat text(ChatLine::Style style);
QTextCharFormat marker();
QTextCharFormat marked(QTextCharFormat surrounding, MarkedText::Mark::Kind kind);
struct Emoji
{
    qsizetype start;
    qsizetype length;
};

/// The emoji that consist of several characters: a flag, a keycap, a picture with a colour of its own or joined to
/// others. Without a format of their own, Qt 6.4 would draw them black or in pieces; for a keycap see also
/// `ChatDocument::write`.
QList<Emoji> emojiIn(const QString &text);
QTextCharFormat emoji(QTextCharFormat surrounding);
QTextCharFormat link(QTextCharFormat surrounding, const QString &url);

} // namespace ChatFormats
