#pragma once

#include <QRegularExpression>
#include <QString>

#include <initializer_list>

/// What the user said, for the rules that answer without the brain. Each of them may take it only whole: "git status" is
/// a command, "why is my git status so slow" has words that no rule knows, and goes to the brain.
class WholeCommand
{
public:
    // NOLINTNEXTLINE(google-explicit-constructor): it stands for the text
    WholeCommand(const QString &said, const QString &assistantName = {});

    /// Quicker than a form, and false for most sentences.
    bool mentions(std::initializer_list<QStringView> words) const;
    /// None unless the form takes every word. Letter case counts, as in any expression.
    QRegularExpressionMatch match(const QRegularExpression &form) const;
    bool is(const QRegularExpression &form) const { return match(form).hasMatch(); }

    /// Without "Hey Vessa, could you …, please?". Empty for a text that is too long for a command.
    const QString &text() const { return m_text; }

private:
    QString m_text;
    QString m_withoutThanks; ///< "git status thanks", but the note to "say thanks" ends so
};
