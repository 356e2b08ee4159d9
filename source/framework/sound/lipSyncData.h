// How the face of an actor follows a spoken line: a LIPSYNC definition of the effects' scripts says which nodes of
// a character move, and how far.
#pragma once

#include "bKernel/crc.h"

struct _QGM_Fx;
struct _TBActorNodeInstance;
struct _TBLipSync;
struct _TBLipSyncController;
class QGM_ActorResource;

constexpr int kLipSyncCharacters = 9, kLipSyncNodes = 8;

extern const char* const g_lipSyncNodeNames[][kLipSyncNodes];  // "": none

// Where a definition has the switch of a node, which its nine values follow. The first value is the character.
constexpr int LipSyncParameter(int node) { return 1 + node * 10; }

class QGM_LipSyncData {
  public:
    int SetupParms(NameCRC definition);  // 0 without such a definition: nothing moves then
    int SetupParms(const _QGM_Fx& definition);

    // The actor's own controllers do the work, until the line is over at the latest.
    void SetupActorForThis(QGM_ActorResource* actor, const _TBLipSync* lipSync) const;
    void RemoveThisFromActor(QGM_ActorResource* actor) const;
    void PauseThis(QGM_ActorResource* actor, int pause) const;

  private:
    struct Node {
        NameCRC name{};
        int isOn = 0;
        float values[9] = {};  // as bsSetupLipSyncController takes them
    };

    template <class Action>
    void ForEachNode(QGM_ActorResource* actor, Action action) const;

    Node m_nodes[kLipSyncNodes];
};
