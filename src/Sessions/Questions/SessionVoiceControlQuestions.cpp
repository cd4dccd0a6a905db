#include "Sessions/Questions/SessionVoiceControlQuestions.h"

#include "Platform/Text.h"
#include "Sessions/LiveAgentKind.h"
#include "Sessions/Questions/QuestionPhrases.h"

#include <span>

using namespace Qt::StringLiterals;
using namespace QuestionPhrases;

namespace {

/// A text as its words in lower case with one blank between them: "What’s next?" is "whats next".
class Question
{
public:
    explicit Question(const QString &text)
    {
        // What is asked stands at one end of a long paste.
        constexpr qsizetype edge = 1000;
        m_words = (text.size() > 2 * edge ? QString(text.first(edge) + u' ' + text.last(edge)) : text).toLower();
        m_words.remove(u'\'').remove(u'’');
        for (QChar &character : m_words) {
            if (!character.isLetterOrNumber() && character != u'_')
                character = u' ';
        }
        m_words = QString(u' ' + m_words.simplified() + u' ').replace(" what is "_L1, " whats "_L1).trimmed();
    }

    template<typename Phrases = std::initializer_list<QStringView>>
    bool says(const Phrases &phrases) const
    {
        return std::ranges::any_of(phrases, [this](QStringView phrase) { return Text::containsWord(m_words, phrase); });
    }
    template<typename Phrases>
    bool is(const Phrases &phrases) const
    {
        return Text::isAmong(m_words, phrases);
    }
    bool beginsWith(std::span<const QStringView> words) const
    {
        return Text::isAmong(m_words.section(u' ', 0, 0), words);
    }
    bool endsWith(std::span<const QStringView> words) const { return Text::isAmong(m_words.section(u' ', -1), words); }
    /// "Carry on with what we did", "recap the day and send it to Ann". But "remind me what we did" asks.
    bool givesOrder() const
    {
        const QStringList words = this->words();
        for (qsizetype index = 0; index < words.size(); ++index) {
            if ((index == 0 || Text::isAmong(words[index - 1], {u"please", u"and", u"then"}))
                && words[index] != "remind"_L1 && Text::isAmong(words[index], orders))
                return true;
        }
        return false;
    }
    QStringList words() const { return m_words.split(u' '); }
    template<typename... Tables>
    bool consistsOf(const Tables &...tables) const
    {
        return std::ranges::all_of(words(), [&](const QString &word) { return (Text::isAmong(word, tables) || ...); });
    }

private:
    QString m_words;
};

/// All that questions about the user's work are made of, besides the names of his projects.
const QSet<QString> &wordsOfWork()
{
    static const QSet<QString> words = [] {
        QSet<QString> all{u"did"_s, u"does"_s, u"has"_s, u"why"_s};
        for (const std::span<const QStringView> phrases : std::initializer_list<std::span<const QStringView>>{
                 recaps, recapTimes, workDone, weeks, newProjects, ideaRequests, plans, planNames, overviewWords,
                 workInProgress, projectWords, agentWork, questionWords, contentQuestions, aboutEndings}) {
            for (const QStringView phrase : phrases) {
                for (const QStringView word : phrase.split(u' '))
                    all << word.toString();
            }
        }
        return all;
    }();
    return words;
}

bool asksForRecap(const Question &question)
{
    if (question.says(otherSubjects) || question.says(generalQuestions) || question.givesOrder())
        return false;
    return question.says(recaps) || (question.says(recapTimes) && question.says(workDone));
}

bool asksAboutAgentsWork(const Question &question)
{
    return question.beginsWith(questionWords) && question.says(LiveAgentKinds::agentNames()) && question.says(agentWork)
        && !question.says(worldTopics);
}

bool namesSessionOfAgent(const Question &question)
{
    return std::ranges::any_of(LiveAgentKinds::agentNames(),
                               [&](const QString &name) { return question.says({QString(name + " session"_L1)}); });
}

} // namespace

bool SessionVoiceControl::looksLikeWorldKnowledgeQuery(const QString &text)
{
    const Question question(text);
    if (question.says(ownWork) || asksAboutAgentsWork(question))
        return false;
    return question.says(worldTopics)
        || ((question.says(providers) || question.says(LiveAgentKinds::agentNames())) && question.says(productQuestions)
            && !question.says(plans) && !question.says(planNames));
}

bool SessionVoiceControl::looksLikeDayRecapQuery(const QString &text)
{
    return asksForRecap(Question(text));
}

bool SessionVoiceControl::looksLikeWeekRecapQuery(const QString &text)
{
    return Question(text).says(weeks);
}

bool SessionVoiceControl::looksLikeNewProjectQuery(const QString &text)
{
    const Question question(text);
    // "Make a folder for the new project" wants a tool, not ideas.
    const bool isOrder = question.says(fileWords) || question.beginsWith(orders);
    return question.says(newProjects) && !isOrder && !question.says(generalQuestions)
        && (question.says(ideaRequests) || question.consistsOf(wordsOfWork()));
}

bool SessionVoiceControl::looksLikePlanningQuery(const QString &text)
{
    const Question question(text);
    return (question.says(plans) || (question.says(planNames) && question.consistsOf(wordsOfWork())))
        && !question.says(fileWords) && !question.says({u"status of the plan"});
}

bool SessionVoiceControl::asksOnlyAboutWork(const QString &text, const QStringList &projects)
{
    return Question(text).consistsOf(wordsOfWork(), LiveAgentKinds::agentNames(),
                                     Question(projects.join(u' ')).words());
}

bool SessionVoiceControl::looksLikeSessionListQuery(const QString &text)
{
    const Question question(text);
    if (question.says(generalQuestions))
        return false;
    // The list is made without a brain, so whatever else was asked with it would be lost.
    return question.is(bareOverviews)
        || ((question.says(overviews) || (question.says(sessionWords) && question.says(stateQuestions)))
            && question.consistsOf(overviewWords, LiveAgentKinds::agentNames()));
}

bool SessionVoiceControl::looksLikeSessionOverviewQuery(const QString &text)
{
    const Question question(text);
    return looksLikeSessionListQuery(text)
        || (question.says(otherStates) && !asksForRecap(question) && !question.beginsWith(orders));
}

bool SessionVoiceControl::looksLikeProjectContentQuery(const QString &text)
{
    const Question question(text);
    // Content is answered from the briefs alone, and files and git need tools.
    if (question.says(fileWords) || question.says(otherStates) || question.beginsWith(orders)
        || question.says(generalQuestions))
        return false;
    if (question.says(workInProgress) || asksAboutAgentsWork(question)
        || ((question.says(projectWords) || namesSessionOfAgent(question)) && question.says(contentQuestions)))
        return true;
    return question.says({u"whats"}) && question.endsWith(aboutEndings) && !question.says(otherSubjects)
        && !question.says({u"this", u"that"});
}
