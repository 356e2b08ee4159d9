#include "bActor/controller.h"

#include <algorithm>

#include "bActor/instance.h"
#include "bMaths/quaternion.h"

void baSetActorNodeController(_TBActorNodeInstance* node, _TBNodeController controller, void* context) {
    node->controller = controller;
    node->controllerContext = context;
}

void baSetAdditionalNodePosition(_TBActorNodeInstance* node, const float* position) {
    std::copy_n(position, 4, node->additional[3]);
}

// A bone's rotation is given in its rest pose.
void baSetAdditionalNodeOrientation(_TBActorNodeInstance* node, const float* quaternion) {
    if (!(node->node->type & BNODETYPE_BONE)) {
        bmQuatToMatrix33(node->additional, quaternion);
        return;
    }
    float rotation[4];
    bmQuatToRotation(rotation, quaternion);
    float axis[4] = {rotation[0], rotation[1], rotation[2], 0};
    bmMatMultiplyVector(node->node->bindMatrix, axis);
    axis[3] = rotation[3];
    float turned[4];
    bmRotationToQuat(turned, axis);
    bmQuatToMatrix33(node->additional, turned);
}
