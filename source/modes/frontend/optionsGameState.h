// The player's settings: where the picture lies, three volumes and rumble. They count at once, but the picture's
// place is only tried until it is accepted. What was changed goes to the memory card as the screen closes.
#pragma once

#include "overlays/menuLook.h"
#include "states/resourceGameState.h"

class QGM_OverlaySet;
class QGM_TextureOverlay;

class QGM_OptionsGameState : public QGM_ResourceGameState {
  public:
    explicit QGM_OptionsGameState(const char* name);
    ~QGM_OptionsGameState() override;

    int Activate() override;
    void Update() override;

  private:
    enum Item { PICTURE, SFX, SPEECH, MUSIC, RUMBLE, ITEMS };
    static constexpr int kVolumes = 3;

    void CreateMenu();
    void CreateScreenAdjust();

    void UpdateMenu();
    void SetMenuOption(int item);
    void UpdateVolume();
    void ChangeVolume(int delta);
    void UpdateRumble();
    void Leave();

    void ShowScreenAdjust(int on);
    void UpdateScreenAdjust();
    void MovePicture(int x, int y);
    void ResetPicture();

    void ShowVolume(int volume);
    void ShowRumble(float seconds);
    bool IsSoundDue(float pause);

    QGM_OverlaySet* m_logoSet;
    QGM_OverlaySet* m_menuSet;
    QGM_OverlaySet* m_adjustSet;
    QGM_StringOverlay* m_items[ITEMS];
    QGM_TextureOverlay* m_bars[kVolumes];
    QGM_StringOverlay* m_on;
    QGM_StringOverlay* m_off;
    QGM_HelpLine m_help;

    int m_item = -1;
    bool m_adjusting = false;
    int m_offsetX = 0, m_offsetY = 0;  // that are tried
    bool m_pictureMoved = false;
    bool m_changed = false;  // what the memory card keeps
    float m_lastSound = 0;   // when a sound was repeated
};
