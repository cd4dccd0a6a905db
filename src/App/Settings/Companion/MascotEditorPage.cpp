/*
 * Edits the look of the mascot. A selection turns its id into a value, write() puts that value
 * into a copy of the current look, and store() saves the copy and hands it to CompanionState. The
 * getters read from CompanionState, so the page holds no look of its own. Random and default looks
 * skip write() and go straight to store().
 */
#include "App/Settings/Companion/MascotEditorPage.h"

#include "App/AppState.h"
#include "App/Companion/CompanionState.h"
#include "Platform/Text.h"
#include "Settings/AvatarSettings.h"

#include <QRandomGenerator>

using namespace Qt::StringLiterals;
using BodyShape = MascotAppearance::BodyShape;
using Eyes = MascotAppearance::Expression;
using Tint = MascotAppearance::Tint;

/// The tints before this one are the recommended ones.
constexpr Tint firstLegacyTint = Tint::Mint;

// The raw value doubles as the visible title, so renaming one renames the other.
static QString titleOf(auto value)
{
    return Text::capitalized(Cases::rawValue(value));
}

template<typename Enum>
static QList<SettingsChoice> choicesOf()
{
    QList<SettingsChoice> choices;
    for (const Enum value : Cases::all<Enum>())
        choices << SettingsChoice{Cases::rawValue(value), titleOf(value)};
    return choices;
}

// The upper bound is excluded: with 6 values the index runs from 0 to 5. The list must not be
// empty.
template<typename Enum>
static Enum anyOf(const QList<Enum> &values)
{
    return values[QRandomGenerator::system()->bounded(values.size())];
}

MascotEditorPage::MascotEditorPage(AppState &app) : SettingsPage(app)
{
    follow(app.companion(), &CompanionState::mascotAppearanceChanged);
}

const MascotAppearance &MascotEditorPage::appearance() const
{
    return m_app.companion()->mascotAppearance();
}

// Both steps are needed: the setting keeps the look, and the companion shows it now.
void MascotEditorPage::store(const MascotAppearance &look)
{
    BrillhavenSettings::mascotAppearance.set(look);
    m_app.companion()->setMascotAppearance(look);
}

// The member pointer lets one function serve fields of different types. An empty value, as an
// unknown id gives, stores nothing.
template<typename Value>
void MascotEditorPage::write(Value MascotAppearance::*field, std::optional<Value> value)
{
    if (!value)
        return;
    MascotAppearance look = appearance();
    look.*field = *value;
    store(look);
}

QList<SettingsChoice> MascotEditorPage::shapes() const
{
    return choicesOf<BodyShape>();
}

QList<SettingsChoice> MascotEditorPage::expressions() const
{
    return choicesOf<Eyes>();
}

QList<SettingsChoice> MascotEditorPage::colors() const
{
    return choicesOf<Tint>();
}

QVariantMap MascotEditorPage::colorSections() const
{
    // The headings fit only while Chalk is the first tint and the recommended tints stand before
    // the legacy ones.
    return {{Cases::rawValue(Tint::Chalk), u"Recommended"_s}, {Cases::rawValue(firstLegacyTint), u"Legacy colors"_s}};
}

QString MascotEditorPage::shape() const
{
    return Cases::rawValue(appearance().shape);
}

QString MascotEditorPage::expression() const
{
    return Cases::rawValue(appearance().expression);
}

QString MascotEditorPage::color() const
{
    return Cases::rawValue(appearance().color);
}

QString MascotEditorPage::previewLabel() const
{
    const MascotAppearance &look = appearance();
    return u"Mascot preview: %1, %2, %3 eyes"_s.arg(titleOf(look.color), titleOf(look.shape), titleOf(look.expression));
}

void MascotEditorPage::selectShape(const QString &id)
{
    write(&MascotAppearance::shape, Cases::fromRawValue<BodyShape>(id));
}

void MascotEditorPage::selectExpression(const QString &id)
{
    write(&MascotAppearance::expression, Cases::fromRawValue<Eyes>(id));
}

void MascotEditorPage::selectColor(const QString &id)
{
    write(&MascotAppearance::color, Cases::fromRawValue<Tint>(id));
}

void MascotEditorPage::setShowsMouth(bool isOn)
{
    write(&MascotAppearance::showsMouth, std::optional(isOn));
}

void MascotEditorPage::setAnimationEnabled(bool isOn)
{
    write(&MascotAppearance::animationEnabled, std::optional(isOn));
}

void MascotEditorPage::surprise()
{
    // Starts from the current look, so the mouth and animation switches survive.
    MascotAppearance look = appearance();
    look.shape = anyOf(Cases::all<BodyShape>());
    look.expression = anyOf(Cases::all<Eyes>());
    // The number of the first legacy tint serves as a count: if it were 8, the draw would be among
    // indexes 0 to 7. This needs tints numbered from 0 without gaps, in the order of the list.
    look.color = anyOf(Cases::all<Tint>().first(qsizetype(firstLegacyTint)));
    store(look);
}

void MascotEditorPage::reset()
{
    // The empty braces make a default look, so the switches are reset as well.
    store({});
}

#include "moc_MascotEditorPage.cpp"
