// The messenger robot at the edge of the screen. All help markers of a room share it, and its owner says when it
// may be seen at all.
#pragma once

#include "core/gameObject.h"

class QGM_ActorOverlay;
class QGM_OverlaySet;
class QGM_ResourceGameState;
class QGM_TextureOverlay;

class QGM_Messenger : public QGM_Object {
  public:
    explicit QGM_Messenger(QGM_ResourceGameState* state);

    void Come();   // with the sign that X lets it speak
    void Speak();  // the sign goes
    void EndSpeech();
    void Leave();
    void Spin();  // he has more to say
    void Show(int on, float seconds);

  private:
    void Wait();
    void ShowSign(bool on);
    void WimboSetPosition(float x, float y);
    void WimboAnimate(const char* anim, int loop);

    QGM_OverlaySet* m_set;
    QGM_ActorOverlay* m_wimbo;
    QGM_TextureOverlay* m_bubble;
    QGM_TextureOverlay* m_button;
    bool m_isHere = false, m_isSpeaking = false;
    bool m_mayBeSeen = true;
};
