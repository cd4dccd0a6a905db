#include "Sessions/Continue/DravoKeystepFormat.h"

#include "Platform/Json.h"
#include "Platform/Text.h"
#include "Sessions/Stores/SessionIslandPrefsPolicy.h"

#include <cmath>

using namespace Qt::StringLiterals;
using namespace ContinueStackPolicy;
using DravoKeystepFormat::CriteriaKeys;

static constexpr qsizetype mostCandidates = 5;
static constexpr qsizetype longestSnippet = 240;
static constexpr auto noneKey = "none"_L1;

static QString criteriaKey(QString id, const CriteriaKeys &used)
{
    QString base = id.replace(u':', u'_').replace(u'/', u'_').replace(u' ', u'_');
    if (base.isEmpty())
        base = u"session"_s;
    else if (base == noneKey)
        base = u"session_none"_s;
    QString key = base;
    for (int number = 2; used.contains(key); ++number)
        key = base + u'_' + QString::number(number);
    return key;
}

static QString criteriaBlurb(const Candidate &candidate)
{
    const AgentSession &card = candidate.session;
    return u"%1 %2 (%3, %4, %5)"_s.arg(card.sourceLabel(), SessionIslandPrefsPolicy::displayTitle(card),
                                       card.statusText(), candidate.isLive ? "live"_L1 : "saved"_L1,
                                       candidate.isDirty ? "dirty working tree"_L1 : "clean tree"_L1);
}

static QString snippet(const AgentSession &card)
{
    const QList<SessionChatMessage> &messages = card.recentMessages;
    if (messages.isEmpty())
        return card.subtitleText();
    const auto users = std::find_if(messages.rbegin(), messages.rend(), std::mem_fn(&SessionChatMessage::isUser));
    return users == messages.rend() ? messages.last().text : users->text;
}

static QJsonObject description(const Candidate &candidate)
{
    const AgentSession &card = candidate.session;
    return {{"id"_L1, card.id},
            {"title"_L1, SessionIslandPrefsPolicy::displayTitle(card)},
            {"tool"_L1, card.sourceLabel()},
            {"updated_at"_L1, card.lastActivity.toUTC().toString(Qt::ISODate)},
            {"dirty"_L1, candidate.isDirty},
            {"snippet"_L1, Text::first(snippet(card), longestSnippet)}};
}

static QJsonObject questions(const QJsonObject &sessions)
{
    const QJsonObject bestSession{{"type"_L1, "choice"_L1},
                                  {"instructions"_L1, "Which island session should Continue with the plan?"_L1},
                                  {"criteria"_L1, sessions}};
    const QJsonArray scale{u"0 weak — barely worth surfacing"_s, u"1 mild — fine near the front"_s,
                           u"2 strong — clear resume now"_s, u"3 urgent — dirty active work the user likely wants"_s};
    const QJsonObject stackPriority{
        {"type"_L1, "score"_L1},
        {"instructions"_L1, "How high should this Continue stack rank on the notch island?"_L1},
        {"criteria"_L1, scale}};
    return {{"best_session"_L1, bestSession}, {"stack_priority"_L1, stackPriority}};
}

/// The service may send a number as a text. "nan" is none: it would pass every threshold, and can't be sorted.
static std::optional<double> doubleValue(const QJsonValue &value)
{
    if (value.isBool())
        return value.toBool() ? 1 : 0;
    if (!value.isString())
        return Json::as<double>(value);
    const QString text = value.toString();
    bool isNumber = false;
    const double number = text.toDouble(&isNumber);
    return isNumber && text == text.trimmed() && !std::isnan(number) ? std::optional(number) : std::nullopt;
}

std::optional<DravoKeystepFormat::PreparedRequest> DravoKeystepFormat::prepare(const QList<Candidate> &candidates,
                                                                               const QDateTime &now,
                                                                               const QString &home)
{
    if (candidates.isEmpty())
        return {};
    CriteriaKeys keys;
    QJsonObject criteria{{noneKey, "None of these sessions should be continued right now"_L1}};
    QJsonArray descriptions;
    for (const Candidate &candidate : heuristicRank(candidates, now, home).mid(0, mostCandidates)) {
        const QString key = criteriaKey(candidate.session.id, keys);
        keys.insert(key, candidate.session.id);
        criteria.insert(key, criteriaBlurb(candidate));
        descriptions << description(candidate);
    }
    const QJsonObject state{{"user_intent"_L1, ""_L1}, {"candidates"_L1, descriptions}};
    const QJsonObject body{{"model"_L1, "dravo-latest"_L1}, {"state"_L1, state}, {"questions"_L1, questions(criteria)}};
    return PreparedRequest{body, keys};
}

DravoVerdict DravoKeystepFormat::parse(QByteArrayView data, const CriteriaKeys &criteriaKeys)
{
    const QJsonValue answers = Json::parse(data)["answers"_L1];
    if (!answers.isObject())
        return {.error = u"decode"_s};
    const QJsonValue best = answers["best_session"_L1];
    const QJsonValue stack = answers["stack_priority"_L1];
    const QString choice = best["choice"_L1].toString().trimmed();

    DravoVerdict verdict{.bestConfidence = doubleValue(best["confidence"_L1]).value_or(0),
                         .choseNone = choice.isEmpty() || choice.toLower() == noneKey,
                         .stackConfidence = doubleValue(stack["confidence"_L1])};
    if (const QString id = criteriaKeys.value(choice, choice); !verdict.choseNone && criteriaKeys.values().contains(id))
        verdict.bestSessionID = id;

    const QJsonObject probabilities = best["probabilities"_L1].toObject();
    for (const QString &key : probabilities.keys()) {
        if (key != noneKey)
            verdict.probabilities.insert(criteriaKeys.value(key, key), doubleValue(probabilities[key]).value_or(0));
    }
    return verdict;
}
