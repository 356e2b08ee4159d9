/*
 * Checks which lights a manager switches on and off, that it forgets a light deleted by others,
 * and that none shines after its end.
 */
#include "effects/light.h"

#include <algorithm>
#include <string>

#include "bActor/light.h"

TEST(LightManager, SwitchesAndOwnsItsLights) {
    QGM_LightSource *sun, *lamp, *kept;
    auto shining = [&] {
        std::string names;
        for (auto [light, name] : {std::pair{sun, 's'}, {lamp, 'l'}, {kept, 'k'}})
            if (std::ranges::count(bActiveLight, light->m_light)) names += name;
        return names;
    };
    bInitLights();
    {
        QGM_LightManager manager;
        sun = manager.AddLightSource(new QGM_LightSource(QGM_LIGHT_SPECULAR));
        lamp = manager.AddLightSource(new QGM_LightSource(0));
        kept = manager.AddLightSource(new QGM_LightSource(QGM_LIGHT_KEEP));
        const float place[4] = {1, 2, 3, 1};
        sun->SetAsDirectional(place);
        lamp->SetAsPositional(place, 4);
        // After a range of 0 the light still has 0.25, one over the 4 given first.
        lamp->SetAsPositional(place, 0);
        kept->SetAsPositional(place, 4);
        EXPECT_EQ(lamp->m_light->range, 0.25f);

        // With 0 the kept light is passed over, with 1 it is switched too.
        manager.EnableAllLightSources(0);
        EXPECT_EQ(shining(), "sl");
        manager.EnableAllLightSources(1);
        EXPECT_EQ(shining(), "slk");
        manager.DisableAllLightSources(0);
        EXPECT_EQ(shining(), "k");

        manager.EnableAllLightSources(0);
        delete sun;
        // A deleted light has to leave the list, or the manager would free it again at the end of
        // the block.
        EXPECT_EQ(manager.m_lights.Count(), 2);
    }
    EXPECT_EQ(std::ranges::count(bActiveLight, nullptr), kMaxActiveLights);
}
