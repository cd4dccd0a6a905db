#pragma once

#include "Platform/Facilities/Accessibility.h"
#include "Platform/Facilities/Windows.h"

#include <functional>

/// Goes through a program's controls, each before its children, for a limited time. The end of a long list comes after
/// all else, so that the buttons beside it are seen, and so do the items of menus, of which office programs have
/// hundreds. The pages of tabs in the background are left out. Boxes that only arrange others are passed through:
/// toolkits nest them so deep that no depth limit would reach a button. Never on the main thread.
class DesktopAXWalk
{
public:
    struct Stop
    {
        AccessibleElement element;
        AccessibleDetails details;
        QString path;
        int depth = 0;
        bool isInPage = false; ///< where what isn't showing is only scrolled away
    };
    /// False ends the walk.
    using Visit = std::function<bool(const Stop &)>;

    /// `program` is what it was called: one process may show several, as LibreOffice does. With `only`, its other windows
    /// are left out.
    DesktopAXWalk(const Accessibility &accessibility, const Windows &windows, int pid, const QString &program = {},
                  const std::optional<DesktopWindow> &only = {});

    enum class ClosedMenus { Skip, Read };
    /// False if time ran out before the end, or a part did not answer.
    bool run(bool windowsOnly, int maxDepth, const Visit &visit, ClosedMenus closedMenus = ClosedMenus::Skip) const;
    QList<Stop> windows() const;

private:
    struct Course;
    struct Stretch;
    bool walk(const Stop &stop, Course &course) const;
    bool walkChildren(const Stop &box, const Stop &parent, int &index, int nesting, Course &course) const;
    bool isClosed(const Stretch &menu) const;
    bool walkStretch(const Stretch &stretch, int &index, Course &course) const;
    QList<Stop> read(const QList<AccessibleElement> &elements) const;
    QList<Stop> reachable(QList<Stop> windows) const;

    const Accessibility &m_accessibility;
    bool m_hasOneWindow = false; ///< that is meant, with its dialogs
    QStringList m_titles; ///< of the program's windows, the front one first: accessibility does not tell their order
    QList<QPointF> m_places; ///< of the program's windows, as two may have one title
    QStringList m_modalTitles; ///< not every toolkit tells which windows are modal
    QStringList m_blockedTitles; ///< by dialogs, if the user works in a window that none blocks
    QStringList m_othersTitles; ///< of other programs that run in the same process
    std::optional<Stop> m_application;
    bool m_isSilent = false; ///< the program did not answer in time
};
