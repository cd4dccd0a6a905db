#include "Settings/SpeechLexicon.h"

#include "Platform/Expression.h"
#include "Platform/Platform.h"
#include "Platform/StableSort.h"
#include "Platform/Storage/BrillhavenAppSupport.h"
#include "Platform/Storage/JsonFile.h"
#include "Settings/VoiceSettings.h"
#include "Settings/WakePhraseUtil.h"

#include <QThreadPool>

#include <mutex>

using namespace Qt::StringLiterals;
using SpeechLexicon::Alias;

namespace {

struct ProfileAliases
{
    std::mutex reading; ///< so that an older reading can't come in last
    std::mutex guard;
    QList<Alias> aliases;
};

QStringList wordsOf(const QString &text)
{
    static const Expression between(uR"([^\w'’]+)");
    return text.split(between, Qt::SkipEmptyParts);
}

/// The misheard words with one neighbour on each side: alone, "cloud" would become "Claude" wherever it is said.
std::optional<Alias> aliasOf(QStringList heard, QStringList meant)
{
    const auto same = [](const QString &a, const QString &b) { return a.compare(b, Qt::CaseInsensitive) == 0; };
    if (heard.isEmpty() || meant.isEmpty() || std::ranges::equal(heard, meant, same))
        return std::nullopt;
    // Something else was heard, not the same words wrongly: it would rewrite later questions.
    if (std::ranges::none_of(heard, [&](const QString &word) { return meant.contains(word, Qt::CaseInsensitive); }))
        return std::nullopt;
    const Alias sentence{heard.join(u' ').toLower(), meant.join(u' ').toLower(), true};
    meant[0] = meant[0].toLower();
    const auto haveSpare = [&] { return heard.size() > 2 && meant.size() > 2; };
    while (haveSpare() && same(heard[0], meant[0]) && same(heard[1], meant[1])) {
        heard.removeFirst();
        meant.removeFirst();
    }
    while (haveSpare() && same(heard.last(), meant.last()) && same(heard[heard.size() - 2], meant[meant.size() - 2])) {
        heard.removeLast();
        meant.removeLast();
    }
    // A sample that was cut short, or a lone "you" out of noise, teaches nothing.
    if (heard.size() < 2 || meant.join(u' ').contains(heard.join(u' '), Qt::CaseInsensitive))
        return std::nullopt;
    // "A quick note" was once heard as "a quick look", which may be meant elsewhere. Only names are said in one way.
    if (std::ranges::none_of(meant, [](const QString &word) { return word.front().isUpper(); }))
        return sentence;
    return Alias{heard.join(u' ').toLower(), meant.join(u' ').toLower()};
}

QString withAliases(const QString &text, QList<Alias> aliases)
{
    // In one pass and the longest first, so that no alias rewrites what another has put in.
    stableSort(aliases, [](const Alias &alias) { return -alias.from.size(); });
    QStringList choices;
    for (const Alias &alias : std::as_const(aliases))
        choices << (alias.isSentence ? uR"((\A%1(?=\W*\z)))"_s : u"(%1)"_s).arg(QRegularExpression::escape(alias.from));
    const QRegularExpression any = Expression::compile(uR"((?i)(?<!\w)(?:%1)(?!\w))"_s.arg(choices.join(u'|')));

    QString result;
    qsizetype done = 0;
    for (const QRegularExpressionMatch &match : any.globalMatch(text)) {
        result += text.sliced(done, match.capturedStart() - done) + aliases.at(match.lastCapturedIndex() - 1).to;
        done = match.capturedEnd();
    }
    return result + text.sliced(done);
}

} // namespace

QList<Alias> SpeechLexicon::profileAliases()
{
    auto &profile = Platform::current().shared<ProfileAliases>();
    const std::scoped_lock locked(profile.guard);
    return profile.aliases;
}

void SpeechLexicon::reloadProfileAliases()
{
    const QString path =
        BrillhavenAppSupport::applicationSupportDirectory() + "/Brillhaven/voice-profile/profile.json"_L1;
    QThreadPool::globalInstance()->start([path, &profile = Platform::current().shared<ProfileAliases>()] {
        const std::scoped_lock reading(profile.reading);
        QList<Alias> aliases;
        for (const QJsonValue &sample : JsonFile::read(path)["samples"_L1].toArray()) {
            const auto alias =
                aliasOf(wordsOf(sample["transcript"_L1].toString()), wordsOf(sample["prompt"_L1].toString()));
            if (alias)
                aliases << *alias;
        }
        const std::scoped_lock locked(profile.guard);
        profile.aliases = aliases;
    });
}

QList<Alias> SpeechLexicon::userAliases()
{
    static const Expression arrow(u"[=→>]");
    QList<Alias> aliases;
    for (const QString &entry : WakePhraseUtil::parsePhraseList(BrillhavenSettings::commandAliasesRaw())) {
        const QStringList parts = entry.toLower().split(arrow, Qt::SkipEmptyParts);
        if (parts.size() == 2 && !parts[0].trimmed().isEmpty() && !parts[1].trimmed().isEmpty())
            aliases << Alias{parts[0].trimmed(), parts[1].trimmed()};
    }
    return aliases;
}

SpeechLexicon::Masked SpeechLexicon::maskStructureSpans(const QString &text)
{
    // "~/notes", "/src/main.cpp", "session_id", "my-app"
    static const Expression structure(uR"((?<![\w/])~?/[\w.~/@+-]*[\w/]|\b[^\W_]++(?:[_-]++[^\W_]++)++)");
    // Characters for private use, which no alias has.
    const auto placeholder = [](qsizetype index) {
        return QString::fromUcs4(std::array{char32_t(0xF0000 + index)}.data(), 1);
    };

    QString masked;
    QStringList spans;
    qsizetype done = 0;
    for (const QRegularExpressionMatch &match : structure->globalMatch(text)) {
        masked += text.sliced(done, match.capturedStart() - done) + placeholder(spans.size());
        spans << match.captured();
        done = match.capturedEnd();
    }
    return {masked + text.sliced(done), [spans, placeholder](QString changed) {
                for (qsizetype index = 0; index < spans.size(); ++index)
                    changed.replace(placeholder(index), spans.at(index));
                return changed;
            }};
}

QString SpeechLexicon::applyAliasesPreservingStructure(const QString &text)
{
    const QList<Alias> aliases = userAliases() + profileAliases();
    if (aliases.isEmpty())
        return text;
    const Masked masked = maskStructureSpans(text);
    return masked.unmask(withAliases(masked.text, aliases));
}
