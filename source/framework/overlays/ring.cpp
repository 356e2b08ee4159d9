/*
 * Moves the pictures of a ring to the places that the callback gives them. It works inwards from
 * the far side, a pair at equal distance from the front at a time, and brings each picture forward
 * as it goes, so the chosen one comes last and lies on top.
 */
#include "overlays/ring.h"

#include "overlays/menuLook.h"

constexpr float kTurnSeconds = 0.2f;

void PlaceRing(QGM_OverlaySet* set, std::span<QGM_Overlay* const> pictures, int front,
               const std::function<QGM_RingPlace(int picture, float turns)>& place) {
    const int count = int(pictures.size());
    for (int step = count / 2; step >= 0; --step) {
        for (const int side : {-step, step}) {
            // Adding the count keeps the remainder from going negative: with 5 pictures and 0 in
            // front, side -2 gives 3.
            const int index = (front + side + count) % count;
            const auto [x, y, scale, alpha] = place(index, float(side) / float(count));
            QGM_Overlay* picture = pictures[index];
            picture->AlterTo(QGM_INFO_POSITION, x, y, 0, 0, kTurnSeconds, 0, 0, QGM_TASK_EASEINOUT);
            picture->AlterTo(QGM_INFO_COLOUR, 1, 1, 1, alpha, kTurnSeconds);
            if (step == 0)
                Swell(picture, 1, 1.1f);
            else
                picture->AlterTo(QGM_INFO_SCALE, scale, scale, 0, 0, kTurnSeconds);
            set->ForceOverlayToFront(picture);
        }
    }
}
