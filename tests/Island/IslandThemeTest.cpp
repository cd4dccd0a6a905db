#include "Island/IslandTheme.h"

#include "Island/IslandTextSizeStep.h"
#include "Platform/Facilities/Preferences.h"

#include "Support.h"

using namespace Qt::StringLiterals;

TEST(IslandTheme, isGlassOnlyForTheExactWord)
{
    PreferenceStore store;
    EXPECT_EQ(IslandThemes::saved(store), IslandTheme::Charcoal);
    store.set(u"bh.islandTheme", u"macglass"_s);
    EXPECT_EQ(IslandThemes::saved(store), IslandTheme::Charcoal);

    IslandThemes::save(IslandTheme::MacGlass, store);
    EXPECT_EQ(store.text(u"bh.islandTheme"), u"macGlass"_s);
    EXPECT_EQ(IslandThemes::saved(store), IslandTheme::MacGlass);
}

TEST(IslandTextSizeStep, findsTheNearest)
{
    const struct { double scale; QString title; } cases[] = {
        {0.5, u"Smaller"_s}, {0.92, u"Smaller"_s}, {0.93, u"Default"_s},
        {1.05, u"Default"_s}, {1.2, u"Larger"_s}, {1.35, u"Largest"_s},
    };
    for (const auto &[scale, title] : cases)
        EXPECT_EQ(IslandTextSizeStep::nearest(scale).title.toString(), title) << scale;
}
