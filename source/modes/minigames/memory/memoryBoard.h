// Wimbo's cards on the screen. A card follows what the rules say of it; under those that were taken lie tiles in
// the player's colour, and under all of them a picture, which is seen at the end.
#pragma once

#include <string>

#include "memoryRules.h"

class QGM_OverlayManager;
class QGM_OverlaySet;
class QGM_TextureOverlay;
class QGM_TextureOverlaySubset;
class QGM_TextureResource;

// Of cells that lie 56 pixels apart.
struct QGM_CellPlace {
    float x, y;  // the top-left corner
};
QGM_CellPlace PlaceOfCell(int card);
QGM_TextureResource* LoadMemoryPicture(const std::string& file);

class QGM_MemoryBoard {
  public:
    // All cards lie open if the players may see them before they play.
    QGM_MemoryBoard(QGM_OverlayManager& manager, const QGM_Seats& seats, const QGM_MemoryRules& rules);

    void CoverAll();  // at once
    void Step();      // after the rules
    void End();

  private:
    struct Card {
        QGM_TextureOverlaySubset* picture;
        QGM_TextureOverlay* tile;
        bool isOpen;             // or will be, once it has turned
        bool isTurning = false;  // and still shows its other side
    };

    static void AddFrame(QGM_OverlaySet* set, bool hasPlate);
    void Turn(int card, bool open);
    void Take(int card, int character);
    void ShowSide(int card);

    const QGM_Seats& m_seats;
    const QGM_MemoryRules& m_rules;
    QGM_TextureResource* m_back;
    std::array<QGM_TextureResource*, kMemoryFaces> m_faces;
    QGM_PerSeat<QGM_TextureResource*> m_tiles;  // by character
    std::array<Card, kMemoryCards> m_cards;
};
