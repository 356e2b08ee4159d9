// Pictures in a ring, seen from the front. It turns until the chosen one is there, and the nearer ones hide the
// others.
#pragma once

#include <functional>
#include <span>

class QGM_Overlay;
class QGM_OverlaySet;

struct QGM_RingPlace {
    float x, y, scale, alpha;
};

// The picture in front swells at its full size. The callback tells where a picture stands so many turns from the
// front, -0.5 to 0.5.
void PlaceRing(QGM_OverlaySet* set, std::span<QGM_Overlay* const> pictures, int front,
               const std::function<QGM_RingPlace(int picture, float turns)>& place);
