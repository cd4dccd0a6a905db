#pragma once

#include <QString>

/// What a turn answers. The chat, its copies, speech and the brain's history each make their own form of it.
struct TurnAnswer
{
    QString display; ///< markdown, letter by letter as it was written
    QString spoken = {}; ///< to be said in its place; if empty, the opening of `display` is
    bool isFailure = false; ///< no brain has answered, and this says why
    bool isShownWhole = false; ///< however long it is

    // Markdown that the program adds to the answer. It is shown, and never goes back to a brain as its own words.
    QString above = {};
    QString below = {};
    QString question = {}; ///< of the card that waits; it comes last, written and spoken

    bool operator==(const TurnAnswer &) const = default;

    /// What a model wrote, without its labels "SPEAK:" and "CHAT:". No other text has any.
    static TurnAnswer written(const QString &reply);

    bool isEmpty() const { return display.isEmpty() && above.isEmpty() && below.isEmpty() && question.isEmpty(); }
    /// The text for the chat, with what the program adds.
    QString shown() const;
};
