// A scene's choreography: the model "spider.obe" of its package, which is never drawn. Each frame of its animation
// is a step, and the events on that frame are what happens in it. Steps take no time: they follow each other until
// an event makes the scene wait. The nodes "node00" to "node31" are places, each for the actor that it carries, and
// "camera00" to "camera31" are views from the nodes of the same numbers.
#pragma once

#include <array>

#include "bActor/instance.h"
#include "resources/resource.h"

class QGM_CutSceneActor;

class QGM_CutSceneSpiderActor : public QGM_Resource {
  public:
    explicit QGM_CutSceneSpiderActor(NameCRC package) : QGM_Resource(package, "spider.obe", QGM_RESOURCE_SPIDER) {}
    ~QGM_CutSceneSpiderActor() override;

    int Load(_TBPackageIndex* package) override;
    void Unload() override;
    void AfterLoaded() override;

    void InitialiseForCutscene();  // to its first step
    int Update();                  // does all steps up to the next wait; 1 when the last one was done
    void Wait() { m_running = false; }
    void CarryOn() { m_running = true; }
    int CutSceneEnded() const { return m_ended; }
    int GetStep() const { return m_step; }
    float GetProgress() const;  // 0 to 1

    // As they are in the current step. Both give the node, or NULL when there is none; what isn't asked for may be
    // NULL, too. A camera's orientation is a view's: it leads from the world to the camera.
    _TBActorNodeInstance* GetSpiderNodeInfo(int number, float* position, float* orientation);
    _TBActorNodeInstance* GetCameraNodeInfo(int number, float* position, float* orientation);

    // Who is carried must be taken off before he goes.
    void SetActorToNode(int number, QGM_CutSceneActor* actor);
    void ForgetActors();
    QGM_CutSceneActor* GetActorOnNode(int number) const;
    QGM_CutSceneActor* GetActorOnNode(const _TBActorNodeInstance* node) const;
    int AllSpeechFinished() const;  // nobody who is carried has a line to say

    static constexpr int kNodes = 32;

  private:
    _TBActorNodeInstance* FindNode(const char* format, int number);
    void GetNodeInfoDirect(const _TBActorNodeInstance* node, float* position, float* orientation) const;
    void CheckForAnimEvents(_TBActorNodeInstance* ring);
    void RaiseEvent(_TBActorNodeInstance* node, const _TBAnimEvent& event);
    void StartEffect(_TBActorNodeInstance* node, const char* text);

    _TBActorInstance m_instance;
    std::array<QGM_CutSceneActor*, kNodes> m_carried = {};
    int m_step = 0, m_stepCount = 0;
    bool m_running = false;
    bool m_ended = false;
};
