/*
 * Ties each kind of effect to its names, its pass, its flags and the function that builds it. The
 * rows stand in the order of QGM_EFxType, so that a kind's value is also the index of its row; a
 * new kind needs its enumerator and its row at the same position. The assertion at the end
 * compares only the counts, so two swapped rows would still compile. MODEL, RUMBLE and LIPSYNC
 * have rows to keep that order, but no function to build them.
 */
#include "effects/fxTypes.h"

#include "effects/fxBackdrops.h"
#include "effects/fxCameraBackdrops.h"
#include "effects/fxCorona.h"
#include "effects/fxDistortions.h"
#include "effects/fxElectric.h"
#include "effects/fxElectricityConductor.h"
#include "effects/fxFire.h"
#include "effects/fxGeosphere.h"
#include "effects/fxJet.h"
#include "effects/fxLightSource.h"
#include "effects/fxOmrah.h"
#include "effects/fxPoints.h"
#include "effects/fxRain.h"
#include "effects/fxRibbon.h"
#include "effects/fxScorch.h"
#include "effects/fxScreen.h"
#include "effects/fxSmoke.h"
#include "effects/fxSparks.h"
#include "effects/fxWater.h"

namespace {

// Gives every class the same plain function signature, which a constructor can't offer because its
// address can't be taken. Kind must derive from QGM_FxInstance and be constructible from a
// QGM_FxStart alone. QGM_FxRumble also wants a pad, so it can't go through here. The object is
// made with new and handed out as a bare pointer to its base.
template <class Kind>
QGM_FxInstance* Make(QGM_FxStart& start) {
    return new Kind(start);
}

// Short names that keep a row on one line. The kinds that take the whole background are all in the
// background pass, but SKY is in that pass without being exclusive. Every placed kind is in the
// foreground, while RAIN and SCREENFLASH are there without a place. The five screen distortions at
// the end are the only ones in the capture pass.
constexpr QGM_EFxPass kCapture = QGM_FXPASS_CAPTURE, kFront = QGM_FXPASS_FOREGROUND, kBack = QGM_FXPASS_BACKGROUND;

}  // namespace

// clang-format off
const QGM_FxType g_fxTypes[] = {
    // word, name, upper-case name, pass, exclusive, placed, make
    {"GRADIENT", "Gradient", "GRADIENT", kBack, true, false, Make<QGM_FxBackdrop>},
    {"SWIRL", "Swirl", "SWIRL", kBack, true, false, Make<QGM_FxBackdropSwirl>},
    {"STREAKS", "Streaks", "STREAKS", kBack, true, false, Make<QGM_FxBackdropStreaks>},
    {"TUNNEL", "Tunnel", "TUNNEL", kBack, true, false, Make<QGM_FxTunnel>},
    {"WATER", "Water", "WATER", kFront, false, true, Make<QGM_FxWater>},
    {"SMOKE", "Smoke", "SMOKE", kFront, false, true, Make<QGM_FxSmokeSpriteSystem>},
    {"MODEL", "Model", "MODEL", kBack, false, false, nullptr},
    {"RUMBLE", "Rumble", "RUMBLE", kBack, false, false, nullptr},
    {"LIPSYNC", "LipSync", "LIPSYNC", kBack, false, false, nullptr},
    {"RAIN", "Rain", "RAIN", kFront, false, false, Make<QGM_FxRain>},
    {"ELECTRIC", "Electric", "ELECTRIC", kFront, false, true, Make<QGM_FxElectric>},
    {"ELECTRICITYCONDUCTOR", "Electricity Conductor", "ELECTRICITYCONDUCTOR", kFront, false, true, Make<QGM_FxElectricityConductor>},
    {"FIRE", "Fire", "FIRE", kFront, false, true, Make<QGM_FxFire>},
    {"SPARKLE", "Sparkle", "SPARKLE", kFront, false, true, Make<QGM_FxSparkle>},
    {"CORONA", "Corona", "CORONA", kFront, false, true, Make<QGM_FxCoronaSpriteSystem>},
    {"SPRAY", "Spray", "SPRAY", kFront, false, true, Make<QGM_FxSpray>},
    {"BANZAI", "Banzai", "BANZAI", kBack, true, false, Make<QGM_FxBackdropBanzai>},
    {"SCREENFLASH", "Screenflash", "SCREENFLASH", kFront, false, false, Make<QGM_FxScreenFlash>},
    {"SCREENOVERLAY", "ScreenOverlay", "SCREENOVERLAY", kFront, false, true, Make<QGM_FxScreenOverlay>},
    {"IMPACT", "Impact", "IMPACT", kFront, false, true, Make<QGM_FxImpactSystem>},
    {"LIGHTSOURCE", "Lightsource", "LIGHTSOURCE", kFront, false, true, Make<QGM_FxLightSource>},
    {"SKY", "Sky", "SKY", kBack, false, false, Make<QGM_FxSky>},
    {"GEOPSHERE", "Geosphere", "GEOSPHERE", kFront, false, true, Make<QGM_FxGeosphere>},
    {"JET", "Jet", "JET", kFront, false, true, Make<QGM_FxJet>},
    {"RIBBON", "Ribbon", "RIBBON", kFront, false, true, Make<QGM_FxRibbon>},
    {"SPARKS", "Sparks", "SPARKS", kFront, false, true, Make<QGM_FxSparks>},
    {"OMRAH", "Omrah", "OMRAH", kFront, false, true, Make<QGM_FxOmrah>},
    {"SCORCH", "Scorch", "SCORCH", kFront, false, true, Make<QGM_FxScorch>},
    {"MULTISCORCH", "Multiscorch", "MULTISCORCH", kFront, false, true, Make<QGM_FxMultiScorch>},
    {"BUBBLES", "Bubbles", "BUBBLES", kFront, false, true, Make<QGM_FxBubbleSpriteSystem>},
    {"RIPPLE", "Screen Ripple", "RIPPLE", kCapture, false, false, Make<QGM_FxScreenRipple>},
    {"VORTEX", "Screen Vortex", "VORTEX", kCapture, false, false, Make<QGM_FxScreenVortex>},
    {"WARP", "Screen Warp", "WARP", kCapture, false, false, Make<QGM_FxScreenWarp>},
    {"BLUR", "Screen Blur", "BLUR", kCapture, false, false, Make<QGM_FxScreenBlur>},
    {"TWIST", "Screen Twist", "TWIST", kCapture, false, false, Make<QGM_FxScreenTwist>},
};
// clang-format on
static_assert(std::size(g_fxTypes) == QGM_FX_COUNT);
