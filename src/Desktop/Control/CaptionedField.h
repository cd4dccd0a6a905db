#pragma once

#include "Desktop/Accessibility/DesktopAXService.h"
#include "Desktop/Accessibility/DesktopAXWalk.h"

/// GTK's fields have no name of their own: people know them by the caption to their left or above them.
namespace CaptionedField {

struct Found
{
    std::optional<AccessibleElement> field = {};
    bool isWhole = true; ///< else time ran out, and there may be another
};

/// The nameless field or list that the caption stands for, in the same window. `walk` must go through the same windows
/// as the walk that found the caption. Not for the main thread.
Found find(const Accessibility &accessibility, const DesktopAXWalk &walk, const DesktopAXService::Node &caption);

/// The only part that can be written in: the entry of a box whose list drops down, the paragraph of a table's cell or
/// of an empty page. Not for the main thread.
std::optional<AccessibleElement> within(const Accessibility &accessibility, const AccessibleElement &box);

/// The field without name and caption, if it is the only one of its `kind`: a brain calls it "text field" or "text"
/// then, as it stands in the list of labels. An editor's text it also calls by the file, which the window's title names,
/// or by its first words. Not for the main thread.
std::optional<DesktopAXService::Match> onlyNameless(const DesktopAXWalk &walk, int pid, const QString &kind);

} // namespace CaptionedField
