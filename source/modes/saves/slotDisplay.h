// Three story games or three tournaments as a panel with a numbered tab for each: when they were saved and how far
// they have come.
#pragma once

#include "overlays/textOverlay.h"
#include "progress/gameData.h"
#include "states/screens.h"

class QGM_OverlayManager;
class QGM_TextureOverlay;
class QGM_TextureResource;

inline bool IsTournament(QGM_ELoadSaveType type) {
    return type == QGM_LOAD_TOURNAMENT || type == QGM_SAVE_TOURNAMENT;
}
inline bool LoadsSlot(QGM_ELoadSaveType type) { return type == QGM_LOAD_STORY || type == QGM_LOAD_TOURNAMENT; }

class QGM_SaveSlotDisplay : public QGM_Object {
  public:
    // Hidden. Shows the record, which is its owner's and may change.
    QGM_SaveSlotDisplay(QGM_OverlayManager* manager, const QGM_GameSaveData* record, QGM_ELoadSaveType type);

    int ShowSlot(int slot);  // -1: the one saved last, or the first when all are empty; returns which
    void FadeOn(float seconds, float delay) { Fade(1, seconds, delay); }
    void FadeOff(float seconds) { Fade(0, seconds, 0); }
    bool IsUsed(int slot) const;

  private:
    enum Line { PLACE, DATE, TIME, ENERGY, ROBOTS, ROUNDS, EMPTY, LINE_COUNT };
    enum TabLook { SELECTED, BEHIND };

    static QGM_OverlaySet* AddTab(QGM_OverlaySet* set, int slot, const _QGM_OverlayInfo& colour);
    void AddTexts();
    void Fade(float target, float seconds, float delay);

    int FindNewest() const;
    void ShowGame(const QGM_GameSlotData& game);
    void ShowTournament(const QGM_TournamentData& tournament);
    void ShowSaved(const _TBClock& time, float playTime);
    template <class Format, class... T>
    void SetLine(Line line, const Format* format, const T&... values);

    const QGM_GameSaveData* m_record;
    bool m_tournaments;
    bool m_loads;  // an empty slot can't be chosen
    QGM_StringOverlay* m_select;
    QGM_OverlaySet* m_tabSets[kSaveSlots][2];  // by TabLook
    QGM_OverlaySet* m_mainSet;
    QGM_StringOverlay* m_lines[LINE_COUNT];
    QGM_StringOverlay* m_names[kEntrants];
    QGM_TextureOverlay* m_playerPicture;
    QGM_TextureResource* m_pictures[2];  // by character
};
