// The room's named effects: each goes on and off by its own times, may have a sound, and may be a hazard while it
// is on.
#pragma once

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "bKernel/crc.h"
#include "core/gameObject.h"

class QGM_CollisionBlock;
class QGM_Explore;
class QGM_FxWater;
class QGM_TransformInfo;
struct _ExpSound;

struct QGM_ExploreEffect {
    std::string name;
    NameCRC effect{};
    float onTime = 100000, offTime = 0;  // a cycle; both 0: always on
    float lifetime = 0, delay = 0;       // seconds
    int flags = 0;                       // of the effect's instance
};

constexpr int kMaxWaterAreas = 5;

class QGM_ExploreFX : public QGM_Object {
  public:
    explicit QGM_ExploreFX(QGM_Explore* explore);
    ~QGM_ExploreFX();

    void AddEffect(const QGM_ExploreEffect& effect, std::unique_ptr<QGM_TransformInfo> where,
                   const _ExpSound* sound = nullptr);
    int PlayEffect(const char* name);  // of several with one name, the first; 0 when there is none
    int StopEffect(const char* name);
    void SetCollision(const char* name, float tilesX, float tilesY, float tilesZ);  // makes it a hazard
    void Update();
    std::array<QGM_FxWater*, kMaxWaterAreas> GetWaterAreas() const;
    void LetGo(const QGM_CollisionBlock* removed);

  private:
    struct Entry;

    Entry* ExpEffectFinder(const char* name) const;
    void ForgetEndedEffects();

    std::vector<std::unique_ptr<Entry>> m_entries;
    QGM_Explore* m_explore;
};
