#pragma once

#include <QString>

#include <functional>
#include <memory>
#include <optional>
#include <type_traits>

/// Folders that another machine or program serves. Once that is gone, a thread that looks into such a folder waits for
/// ever. Safe from any thread.
namespace RemoteFolders {

/// The remote folder that holds `path`; empty if that lies on a disk of this machine. This is quick to find out.
QByteArray mountOf(const QString &path);
/// Runs `work` on another thread. False if that hangs: the folder is then left alone for a while, and `work` may still
/// end.
bool run(const QByteArray &mount, std::function<void()> work);
/// Whether any remote folder doesn't answer at the moment.
bool anyHangs();

/// What `look` finds out about `path`; none if the folder doesn't answer. `look` must hold copies of what it needs.
template<typename Look>
std::optional<std::invoke_result_t<Look>> look(const QString &path, Look look)
{
    const QByteArray mount = mountOf(path);
    if (mount.isEmpty())
        return look();
    const auto found = std::make_shared<std::optional<std::invoke_result_t<Look>>>();
    const bool hasEnded = run(mount, [found, look = std::move(look)] { *found = look(); });
    return hasEnded ? std::move(*found) : std::nullopt;
}

/// Whether the folder that holds `path` answers.
bool answer(const QString &path);

} // namespace RemoteFolders
