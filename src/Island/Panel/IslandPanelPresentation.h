#pragma once

#include <QObject>

/// How the island is drawn at this moment. The window's controller writes it, and the views follow it rather than the
/// state's surface.
class IslandPanelPresentation : public QObject
{
    Q_OBJECT
    Q_PROPERTY(bool expanded READ expanded NOTIFY expandedChanged)
    Q_PROPERTY(bool isAnimating READ isAnimating NOTIFY isAnimatingChanged)
    Q_PROPERTY(double fromContentHeight READ fromContentHeight NOTIFY heightsChanged)
    Q_PROPERTY(double toContentHeight READ toContentHeight NOTIFY heightsChanged)

public:
    struct Heights
    {
        double panel = 0;
        double content = 0;

        bool operator==(const Heights &) const = default;
    };
    struct State
    {
        bool expanded = false; ///< from the start of an expansion to the end of the collapse
        bool isAnimating = false;
        Heights from, to;
    };

    bool expanded() const { return m_state.expanded; }
    bool isAnimating() const { return m_state.isAnimating; }
    double fromContentHeight() const { return m_state.from.content; }
    double toContentHeight() const { return m_state.to.content; }

    /// Changes everything at once, so that no view sees half of a change. Only the members that differ are reported.
    void present(const State &state);

    /// How much of the island is to be seen while the panel is that high.
    Q_INVOKABLE double revealHeight(double panelHeight, double collapsedHeight) const;

Q_SIGNALS:
    void expandedChanged();
    void isAnimatingChanged();
    void heightsChanged();

private:
    State m_state;
};
