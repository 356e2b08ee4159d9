#include "bActor/light.h"

#include "bDisplay/renderState.h"

int bColourChannels = 1;
uint32_t bMainColourChannel = GX_COLOR0A0;

constexpr GXColor kAmbient = {60, 60, 60, 255};

void bUpdateAllLights() {}

void bUpdateColourChannelStatus() {
    const bool lit = bdGetRenderState(BRENDERSTATE_LIGHTING);
    GXSetChanCtrl(GX_COLOR0A0, lit, GX_SRC_REG, GX_SRC_VTX, GX_LIGHT_NULL, GX_DF_CLAMP, GX_AF_SPOT);
    GXSetChanAmbColor(GX_COLOR0A0, kAmbient);
    GXSetNumChans(bColourChannels);
}
