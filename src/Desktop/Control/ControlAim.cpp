#include "Desktop/Control/ControlAim.h"

#include "Desktop/Control/AlikeControls.h"
#include "Desktop/Control/LastingWords.h"
#include "Platform/Background.h"
#include "Platform/Platform.h"
#include "Platform/Text.h"

using namespace Qt::StringLiterals;
using DesktopAXService::Match;

namespace {

Accessibility &controls()
{
    return *Platform::current().accessibility;
}

struct Surroundings
{
    QString title; ///< of the window
    QString words;
    QString identity;
};

struct Page
{
    AccessibleElement element;
    QString address;
};

/// That an element lies in. It may be a frame in another one.
std::optional<Page> pageAround(const AccessibleElement &element)
{
    const auto boxes = controls().boxesAround(element, Accessibility::Outermost::Taken);
    const auto address = boxes.isEmpty() ? std::nullopt : controls().details({boxes.constLast()}).constFirst().url;
    return address ? std::optional(Page{boxes.constLast(), *address}) : std::nullopt;
}

/// A page may change what its button does and keep its address: a yes to "Pay 10 euros" is none to 9000. Its title may be
/// another one each moment, as that of a chat. The button may lie in a frame, and the amount beside that. Cells tell
/// nothing of each other.
Surroundings surroundingsOf(const Match &match)
{
    constexpr int mostFrames = 4;
    const auto near = [](const AccessibleElement &element) {
        constexpr qsizetype mostLetters = 2000, farthest = 8; // terms may stand between the amount and its button
        return AlikeControls::wordsNear(controls(), element, mostLetters, farthest);
    };
    const QString title = controls().details({match.window}).constFirst().title;
    auto page = pageAround(match.element);
    QStringList places{match.window.path, page ? page->address : LastingWords::of(title)}, words;
    if (!controls().isOfSpreadsheet(match.element))
        words << near(match.element);
    for (int frames = 0; page && frames < mostFrames; ++frames) {
        const AccessibleElement frame = page->element;
        page = pageAround(frame);
        if (page) {
            places << page->address;
            words << near(frame);
        }
    }
    const QString all = words.join(u' ').trimmed();
    return {title, all, (places << LastingWords::of(all)).join(u'\n')};
}

/// From shortly before the first word that is another one, or all.
QString changedWords(const Surroundings &now, const QString &identityBefore)
{
    constexpr qsizetype known = 4;
    const QStringList words = LastingWords::of(now.words).split(u' ');
    const QStringList before = identityBefore.section(u'\n', -1).split(u' ');
    const qsizetype same = std::ranges::mismatch(words, before).in1 - words.begin();
    return same == words.size() ? now.words : words.mid(std::max<qsizetype>(same - known, 0)).join(u' ');
}

struct Seen
{
    Match control;
    Surroundings around;
};

/// `before` if it is still there. What goes while it is looked at has no surroundings.
QCoro::Task<Result<Seen, MacActionResult>> lookAt(std::optional<Match> before, ControlAim::Finding find)
{
    constexpr int mostTries = 3;
    Seen seen;
    for (int tries = 0; tries < mostTries; ++tries) {
        const auto meant = co_await ControlAim::agreedOrFound(before, find);
        if (!meant)
            co_return meant.error();
        seen = {*meant, co_await Background::ResultOf([match = *meant] { return surroundingsOf(match); })};
        if (!co_await MeantControl::isGone(*meant))
            break;
    }
    co_return seen;
}

} // namespace

QCoro::Task<MeantControl::Found> ControlAim::agreedOrFound(std::optional<Match> agreed, Finding find)
{
    if (agreed && !co_await MeantControl::isGone(*agreed))
        co_return *agreed;
    co_return co_await find();
}

QCoro::Task<DesktopMacTools::Aim> ControlAim::at(Finding find, DesktopScene scene, QStringList asked)
{
    constexpr int mostLooks = 3;
    auto seen = co_await lookAt({}, find);
    if (!seen)
        co_return seen.error();
    QStringList looks{seen->around.identity};
    const bool isSettled = asked.isEmpty() || asked.contains(looks.first());
    while (!isSettled && looks.size() < mostLooks) {
        co_await Platform::current().clock->sleep(LastingWords::untilNextLook);
        seen = co_await lookAt(seen->control, find);
        if (!seen)
            co_return seen.error();
        looks << seen->around.identity;
    }
    const Surroundings &now = seen->around;
    DesktopScene::Window window = scene.targetWindow(now.title);
    window.identity = now.identity;
    if (isSettled)
        co_return DesktopMacTools::Target{window, seen->control};
    const auto same =
        std::ranges::find_if(asked, [&looks](const QString &before) { return LastingWords::areSame(before, looks); });
    if (same != asked.end())
        window.identity = *same;
    else if (!now.words.isEmpty()) // or the user would take the question for the one that he has answered
        window.name += u", now beside “%1”"_s.arg(
            Text::clipped(changedWords(now, asked.constLast()), AlikeControls::enoughToName));
    co_return DesktopMacTools::Target{window, seen->control};
}
