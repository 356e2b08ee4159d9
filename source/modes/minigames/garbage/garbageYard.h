// Four columns with three chutes each, who stands below them, and what falls.
#pragma once

#include "core/bezier.h"
#include "garbageRules.h"

class QGM_ActorResource;
class QGM_TextureResource;

class QGM_GarbageYard {
  public:
    QGM_GarbageYard(const QGM_GarbageRules& rules, const QGM_Seats& seats);
    QGM_GarbageYard(const QGM_GarbageYard&) = delete;

    void Step();             // after one of the rules
    void DrawGlows() const;  // of Omrahs, and of the winner

    static std::array<float, 4> GetCrown(int seat);  // where the winner's light shines: above the bar

  private:
    struct Piece {  // what is seen of one, by its place in the rules
        QGM_ActorResource* actor = nullptr;
        float spin[4] = {0, 0, 0, 1};  // in a step
        QGM_BezierController bounce;
        bool flashes = false;
        int stepsToFlash = 0;
    };

    void MoveEater(int seat) const;
    void Follow(const QGM_GarbagePiece& piece, Piece& shown) const;
    static void Release(const QGM_GarbagePiece& piece, Piece& shown);
    static void Bounce(const QGM_GarbagePiece& piece, Piece& shown);

    const QGM_GarbageRules& m_rules;
    QGM_PerSeat<QGM_ActorResource*> m_eaters;
    std::array<Piece, kGarbagePieces> m_pieces;
    QGM_PerSeat<QGM_TextureResource*> m_glows = {};  // by whose colour it is
    std::array<QGM_TextureResource*, 2> m_lightning = {};
};
