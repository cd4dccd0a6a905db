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

/// The emoji that would be black or in pieces without a format of their own: Qt 6.4 takes a smiley from any font, and splits
/// those of several characters, as a flag, a keycap, or a picture with a colour of its own or joined to others. For a keycap
/// see also `ChatDocument::write`.
QList<Emoji> emojiIn(const QString &text);
QTextCharFormat emoji(QTextCharFormat surrounding);
QTextCharFormat link(QTextCharFormat surrounding, const QString &url);

} // namespace ChatFormats
