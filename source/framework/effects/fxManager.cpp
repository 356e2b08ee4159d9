#include "effects/fxManager.h"

QGM_FxInstance* QGM_FxManager::StartEffect(NameCRC, std::unique_ptr<QGM_TransformInfo>, float, int) {
    return nullptr;
}
