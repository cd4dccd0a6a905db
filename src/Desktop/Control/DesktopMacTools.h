#pragma once

#include "Desktop/Accessibility/DesktopAXService.h"
#include "Desktop/MacActionResult.h"
#include "Platform/Result.h"

#include <QCoroTask>

#include <stop_token>

/// The tools with which a brain reads and works another application's controls. `app` is part of its name or
/// identifier; empty for the one in front.
namespace DesktopMacTools {

/// Of a sheet.
struct Cell
{
    QString address; ///< "A7", or "A1:G1" for several
    QString sheet;
    AccessibleElement window;
    AccessibleElement table; ///< the sheet
};

struct Click
{
    QString text;
    QString app = {};
    QString role = {};
    bool exact = false;
    QString cell = {}; ///< of a sheet, that it is for, or several
    std::optional<Cell> at = {}; ///< selected anew, as the user may have been elsewhere before he said yes
};

/// Words of a text, which stand there once.
struct Passage
{
    QString field; ///< in an office, the window's letter, page or slide is meant, whatever it is called
    QString old;
    QString value; ///< in their place
    QString app = {};
};

struct Target
{
    struct Window ///< perhaps behind the front one
    {
        QString name;
        QString identity; ///< on its second line, the control's
        QString message; ///< of the dialog that the control is in: "Discard all changes?"
    } window;
    DesktopAXService::Match control;
    bool onlyShows = false; ///< a click there selects or shows something, as scrolling does
    bool holdsUsersText = false; ///< in several lines or in a cell, which would be replaced
    QString text = {}; ///< that stands in the field
    std::optional<Cell> at = {}; ///< that was pressed right before, as "Delete Rows" acts on it
};

/// The control that `macClickLabel`, `macSetField` or `macReplace` would work; a failure if they could not, whatever the user says.
/// `agreed` are the identities of the controls that the user has said yes to: then the target is one of those, or a
/// failure. With `texts`, only these are replaced.
using Aim = Result<Target, MacActionResult>;
[[nodiscard]] QCoro::Task<Aim> aimToClick(Click click, QStringList agreed = {});
[[nodiscard]] QCoro::Task<Aim> aimToFill(QString field, QString app, QStringList agreed = {}, QStringList texts = {});
[[nodiscard]] QCoro::Task<Aim> aimToReplace(Passage passage, QStringList agreed = {});
[[nodiscard]] QCoro::Task<MacActionResult> macLabels(QString app, int limit);
[[nodiscard]] QCoro::Task<MacActionResult> macAxSnapshot(QString app, int maxNodes);
/// This and `macSetField` look for the control, unless the user has `agreed` to one: by now another may be called the
/// same.
[[nodiscard]] QCoro::Task<MacActionResult> macClickLabel(Click click, std::stop_token stop = {},
                                                         std::optional<DesktopAXService::Match> agreed = {});
/// An empty value empties the field. None is a mistake of the brain's.
[[nodiscard]] QCoro::Task<MacActionResult> macSetField(QString field, std::optional<QString> value, QString app,
                                                       std::stop_token stop = {},
                                                       std::optional<DesktopAXService::Match> agreed = {});
/// The user may write on in that text meanwhile, or anywhere else.
[[nodiscard]] QCoro::Task<MacActionResult> macReplace(Passage passage, std::stop_token stop = {},
                                                      std::optional<DesktopAXService::Match> agreed = {});
[[nodiscard]] QCoro::Task<MacActionResult> macVerify(QString note, QString app);
[[nodiscard]] QCoro::Task<MacActionResult> mediaTransport(QString app);

} // namespace DesktopMacTools
