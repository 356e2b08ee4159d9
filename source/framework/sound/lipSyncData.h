// How the mouth of an actor follows a spoken line. Without sets of parameters no mouth moves.
#pragma once

#include "bKernel/crc.h"

struct _TBLipSync;
class QGM_ActorResource;

class QGM_LipSyncData {
  public:
    int SetupParms(NameCRC) { return 0; }  // 1 when there is such a set
    void SetupActorForThis(QGM_ActorResource*, const _TBLipSync*) {}
    void RemoveThisFromActor(QGM_ActorResource*) {}
    void PauseThis(QGM_ActorResource*, int /*pause*/) {}
};
