#pragma once

#include "Desktop/Page/HudSurfaceActPolicy.h"
#include "Platform/Facilities/Accessibility.h"

#include <QDeadlineTimer>
#include <QStringList>

/// The text of a web page, in lines as the page shows them: first what is on the screen, then the rest, each in the
/// page's order. The page's navigation gives only its controls.
class PageText
{
public:
    PageText(const Accessibility &accessibility, qsizetype longest) : m_accessibility(accessibility), m_room(longest) {}

    void read(const AccessibleElement &page);
    /// What a dialog shows besides its buttons.
    void readMessage(const AccessibleElement &dialog);
    /// What stands before each of these controls in the page, up to the one before, or behind those that begin their
    /// lines. Chrome tells nothing of the plain boxes that part them.
    QStringList between(const QList<AccessibleElement> &controls, const AccessibleElement &page);

    const QStringList &lines() const { return m_lines; }
    bool isCut() const { return m_isCut; }
    const QList<HudSurfaceActPolicy::Control> &controls() const { return m_controls; }
    /// The fields for several lines. One that has its text in parts has their sign in place of it.
    const QList<std::pair<AccessibleElement, QString>> &areas() const { return m_areas; }

private:
    struct Part
    {
        AccessibleElement element;
        AccessibleDetails details;
        AccessibleContent content;
    };

    QList<Part> partsOf(const AccessibleContent &content) const;
    enum class Flow { Inline, Block, Cell };
    static Flow flowOf(const Part &part);
    static QString wordsOf(const Part &part);
    void read(const Part &part, int depth);
    void keepApart(const Part &next);
    void place(const Part &part, int depth);
    void readCell(const Part &cell, int depth);
    void endLine();

    const Accessibility &m_accessibility;
    qsizetype m_room;
    bool m_isCut = false;
    bool m_hasButtons = true; ///< among the lines
    QDeadlineTimer m_end;
    QString m_line;
    QRectF m_last; ///< where the words before stand
    QList<AccessibleElement> m_marked;
    QStringList m_lines;
    QList<HudSurfaceActPolicy::Control> m_controls;
    QList<std::pair<AccessibleElement, QString>> m_areas;
    enum { OnScreen, Rest, Navigation } m_stage = OnScreen;
    QList<Part> m_scrolledAway, m_navigation;
};
