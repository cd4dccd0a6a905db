#pragma once

#include <QString>

#include <functional>
#include <memory>
#include <optional>
#include <type_traits>

/// Folders that another machine or program serves. Once that is gone, whoever looks into one waits for ever, and so does
/// his thread. Safe from any thread.
namespace RemoteFolders {

/// Where the one that holds `path` begins; empty if that lies on a disk of this machine, which costs little to ask.
QByteArray mountOf(const QString &path);
/// On another thread. False if that hangs; then nobody looks into that folder for a while, and `work` may still end.
bool run(const QByteArray &mount, std::function<void()> work);
/// Whether one of them doesn't answer at the moment.
bool anyHangs();

/// What `look` finds out about `path`; none if nobody answers for it. It holds copies of what it needs.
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

/// Whether there is anybody to ask about `path`.
bool answer(const QString &path);

} // namespace RemoteFolders
