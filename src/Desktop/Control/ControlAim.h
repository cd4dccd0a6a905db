#pragma once

#include "Desktop/Control/DesktopMacTools.h"
#include "Desktop/Control/DesktopScene.h"
#include "Desktop/Control/FieldEntry.h"
#include "Desktop/Control/MeantControl.h"
#include "Platform/Facilities/Windows.h"

#include <functional>

/// What the user is asked about before a control is pressed or filled, and whether a yes to it still holds.
namespace ControlAim {

using Finding = std::function<QCoro::Task<MeantControl::Found>()>;

/// The control that the user has agreed to, as long as it is there; else what `find` finds.
[[nodiscard]] QCoro::Task<MeantControl::Found> agreedOrFound(std::optional<DesktopAXService::Match> agreed,
                                                             Finding find);

/// The cell that a brain has just pressed: the next press acts on it, also if the user has been elsewhere before he says
/// yes. True if it was the first one: until then, the user's own was selected.
bool noteCell(const DesktopMacTools::Cell &cell);
/// The brain turns from this one to another. It may turn back without a Yes. True for the first: that is the user's.
bool noteTab(const AccessibleElement &former);
/// That cell may no longer be the only one.
void noteOtherSelection();
/// While a dialog is open for cells of a sheet that the user writes in.
struct CellsOfDialog
{
    DesktopAXService::Match cell; ///< the first of them
    DesktopMacTools::Cell at;
    std::optional<FieldEntry::UsersCell> his;
    QList<DesktopWindow> windows; ///< before it opened
};
std::optional<CellsOfDialog> &cellsOfDialog();
/// The brain has answered.
void noteTurnEnd();

/// The control with its window. For `agreed`, see `DesktopMacTools::Aim`.
[[nodiscard]] QCoro::Task<DesktopMacTools::Aim> at(Finding find, DesktopScene scene, DesktopGuard tool,
                                                   QStringList agreed);

} // namespace ControlAim
