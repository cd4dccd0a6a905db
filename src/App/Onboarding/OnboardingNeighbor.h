#pragma once

#include <QStringList>

/// Another program that the setup looks for: it may want the same keys, or be the place where coding agents run.
struct OnboardingNeighbor
{
    enum class Kind { Dictation, Ide, Tui };

    QString id;
    QString name;
    Kind kind = Kind::Dictation;
    QStringList matchTokens; ///< in lower case
    bool clashesWithDefaults = false;
    QStringList assumedKeys = {};
    QStringList rebindSteps = {};

    bool operator==(const OnboardingNeighbor &) const = default;

    static const QList<OnboardingNeighbor> &dictation();
    static const QList<OnboardingNeighbor> &coding();
    static OnboardingNeighbor tmux();

    /// The known programs of which a token stands in one of the identifiers or names, in the order of the tables.
    static QList<OnboardingNeighbor> detect(const QStringList &bundleIDs, const QStringList &appNames);
    static QList<OnboardingNeighbor> ofKind(QList<OnboardingNeighbor> rows, Kind kind);
};
