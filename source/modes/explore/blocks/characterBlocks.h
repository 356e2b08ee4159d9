// People to talk to, and wild robots.
#pragma once

#include <memory>
#include <string>

#include "blocks/collisionBlock.h"
#include "overlays/exploreDialog.h"

class QGM_TextureOverlay;

class QGM_NPCBlock : public QGM_CollisionBlock {
  public:
    QGM_NPCBlock(QGM_CollisionSystem* system, QGM_EBlockType kind, const char* bubbleFile);
    ~QGM_NPCBlock() override;

    void CalculateNewPosition() override;
    int Action() override;  // the next line
    int CancelAction() override;

    int AddDialog(int stringIndex, int fromLeft);
    void SetFinalDialog();
    void SayOnly(const char* line);  // from now on
    void SetDefaultAnim(const char* name);

    float m_targetFacing = 0;
    int m_talkOnApproach = 0;

  private:
    void ShowBubble();
    void Turn();

    std::unique_ptr<QGM_ExploreDialog> m_dialog;
    QGM_TextureOverlay* m_bubble;
    QGM_EPortrait m_portrait{};  // beside lines that name no speaker
    bool m_bubbleShown = false;
    bool m_turning = false;
    std::string m_defaultAnim = "breathe";
};

class QGM_RobotBlock : public QGM_CollisionBlock {
  public:
    QGM_RobotBlock(QGM_CollisionSystem* system, QGM_EBlockType kind);
    int Action() override;  // its battle begins

    int m_robot;  // QGM_ERobot
};
