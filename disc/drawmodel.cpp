// Draws models for the disc writer, who starts it with a socket as standard input: see modelShot.h. It is a program
// of its own so that only pictures of models follow the engine's changes, not the whole disc.
#include <algorithm>
#include <cmath>
#include <vector>

#include "bActor/animUpdate.h"
#include "bActor/instance.h"
#include "bActor/light.h"
#include "bActor/posedPoints.h"
#include "bDisplay/display.h"
#include "bDisplay/renderState.h"
#include "bDisplay/view.h"
#include "bKernel/heap.h"
#include "bKernel/kernel.h"
#include "bMaths/vector3.h"
#include "console/host.h"
#include "models/modelShot.h"

namespace {

using Vector = _TBVector3;

constexpr int kSocket = 0;
constexpr float kPixelShape = 1.25f;   // a pixel of the game's picture is a quarter wider than high
constexpr float kFieldOfView = 0.25f;  // tangent of the greater half
constexpr int kSmoothing = 4;          // points across each pixel at least
constexpr int kKeyLight = 100, kAmbientLight = 64;

// ---- The view

struct Axes {
    Vector right, up, ahead;
};

// From the side of the model's own camera.
Axes FindAxes(const _TBActorInstance* instance, float turn) {
    // Looks slightly downwards, and serves models that have no "camera" node.
    Vector ahead = {-0.45f, -0.14f, 0.88f};
    if (const _TBActorNodeInstance* camera = baFindNode(instance->rootNodeInstance, "camera"))
        ahead = Vector(camera->world[2]);
    const float sine = std::sin(turn), cosine = std::cos(turn);
    // Turns about the upright axis, with the angle in radians: a quarter turn takes an ahead of
    // (0, y, 1) to (1, y, 0), and the height stays.
    ahead = bUnit(Vector{ahead.x * cosine + ahead.z * sine, ahead.y, ahead.z * cosine - ahead.x * sine});
    // The direction must not be straight up or down, where this cross product vanishes.
    const Vector right = bUnit(bCross({0, 1, 0}, ahead));
    return {right, bCross(ahead, right), ahead};
}

// A line of sight has the slope `low` at one edge of the frame and `high` at the other. Gives how far ahead the eye
// may stand so that the points lie between them, and then where across.
struct Fit {
    float low, high;  // slopes
    // These start beyond the reach of real points, so that the first Add replaces both.
    float least = 1e9f, most = -1e9f;

    // A point stays inside while its slope from the eye, (across - eye's across) / (ahead - eye's
    // ahead), lies between low and high. Solved for the eye, each edge gives one limit, and only
    // the tightest of each is kept.
    void Add(float across, float ahead) {
        least = std::min(least, across - low * ahead);
        most = std::max(most, across - high * ahead);
    }
    // Here both edges touch a point. With slopes of -0.25 and 0.25 and points at -1 and 1 across,
    // all at depth 0, least is -1 and most is 1, so the eye stands at -2 / 0.5 = -4.
    float Ahead() const { return (least - most) / (high - low); }
    // Halfway between the two limits at this depth, so when the other direction pushes the eye
    // farther back, the points stay in the middle of the frame.
    float Across(float ahead) const { return (least + most + (low + high) * ahead) / 2; }
};

void LookAt(const std::vector<Vector>& points, const Axes& axes, const ModelShot& shot, float shiftX,
            float shiftY) {
    const float wide = float(shot.width) * kPixelShape, high = float(shot.height);
    // The longer side gets the full field of view. A shot of 64 by 64 is 80 wide after the pixel
    // shape, so slopeX is 0.25 and slopeY is 0.2.
    const float slopeX = kFieldOfView * wide / std::max(wide, high),
                slopeY = kFieldOfView * high / std::max(wide, high);
    // The edges count in half pictures from the middle, where 1 is the picture's own edge. The
    // shift moves them by less than a point, for smoothing.
    Fit x = {(shot.left + shiftX) * slopeX, (shot.right + shiftX) * slopeX};
    Fit y = {(shot.low + shiftY) * slopeY, (shot.high + shiftY) * slopeY};
    float nearest = 1e9f, farthest = -1e9f;
    for (const Vector& point : points) {
        const float ahead = bDot(point, axes.ahead);
        x.Add(bDot(point, axes.right), ahead);
        y.Add(bDot(point, axes.up), ahead);
        nearest = std::min(nearest, ahead), farthest = std::max(farthest, ahead);
    }
    // The smaller value stands farther back, and only there do the points fit both across and
    // upwards.
    const float ahead = std::min(x.Ahead(), y.Ahead());
    const Vector eye = axes.right * x.Across(ahead) + axes.up * y.Across(ahead) + axes.ahead * ahead;
    const Vector target = eye + axes.ahead;
    const float from[4] = {eye.x, eye.y, eye.z, 1}, to[4] = {target.x, target.y, target.z, 1};
    bdSetViewLookAt(from, to, 0);
    bdSetFOV(2 * std::atan(slopeX), 2 * std::atan(slopeY));
    const float size = farthest - nearest, distance = nearest - ahead;
    // With the nearest point 10 away and a depth of 2, the planes lie at 6 and 30. With a depth of
    // 8 the first term would be -6, so a twentieth of the distance, 0.5, keeps the near plane in
    // front of the eye.
    bdSetViewClipPlanes(std::max(distance - 2 * size, distance / 20), distance + 10 * size);
    bdSetupView();
}

// ---- The picture

// On black and on white: the less of the ground shows, the more solid it is.
class Exposure {
  public:
    explicit Exposure(const ModelShot& shot) : m_shot(shot), m_sums(size_t(shot.width) * shot.height) {}

    // Each pixel is a square of points.
    void Add(const HostPicture& picture, int square, bool onWhite) {
        for (int y = 0; y < m_shot.height * square; ++y) {
            for (int x = 0; x < m_shot.width * square; ++x) {
                const uint8_t* rgb = &picture.rgb[(size_t(y) * picture.width + x) * 3];
                // The whole-number division gathers square by square points of the display into
                // one pixel of the shot.
                Sum& sum = m_sums[size_t(y / square) * m_shot.width + x / square];
                for (int i = 0; i < 3; ++i) (onWhite ? sum.white : sum.black)[i] += rgb[i];
            }
        }
        // Points are counted on white alone, because Draw takes each view once on either ground.
        // An unpaired picture would spoil the sums.
        if (onWhite) m_points += square * square;
    }

    // Gives four bytes for each pixel: red, green, blue and alpha. On black a point shows alpha *
    // colour, and on white it shows that plus (1 - alpha) * 255. The difference is therefore the
    // ground that shows through, and the black sum divided by alpha gives back the colour.
    std::vector<uint8_t> Develop() const {
        std::vector<uint8_t> pixels;
        // What one channel adds up to when every point is white.
        const float full = 255 * float(m_points);
        for (const Sum& sum : m_sums) {
            float ground = 0;
            for (int i = 0; i < 3; ++i) ground += float(sum.white[i] - sum.black[i]) / full / 3;
            const float alpha = std::clamp(1 - ground, 0.f, 1.f);
            // Half-covered red gives about 128 on black, so 128 / 255 / 0.5 restores full red.
            // Where nothing covers the ground the colour is 0, which avoids dividing by zero.
            for (int i = 0; i < 3; ++i)
                pixels.push_back(alpha > 0 ? uint8_t(std::min(float(sum.black[i]) / full / alpha, 1.f) * 255 + 0.5f)
                                           : 0);
            pixels.push_back(uint8_t(alpha * 255 + 0.5f));
        }
        return pixels;
    }

  private:
    struct Sum {
        int black[3] = {}, white[3] = {};
    };
    // Only a reference is kept, so the shot has to outlive the exposure.
    const ModelShot& m_shot;
    std::vector<Sum> m_sums;
    int m_points = 0;
};

void Light(_TBLightsource* light, const Axes& axes) {
    // Built from the view's axes, so the light keeps its side of the picture however far the shot
    // is turned: above, on the viewer's side and somewhat to the left.
    const Vector towards = axes.up - axes.ahead - axes.right * 0.6f;
    const float direction[4] = {towards.x, towards.y, towards.z, 1};
    baSetDirectionalLight(light, direction);
}

std::vector<uint8_t> Draw(_TBActorInstance* instance, const std::vector<Vector>& points, const Axes& axes,
                          const ModelShot& shot) {
    // How many display points each pixel gets each way, 8 at most. On a display of 640 by 480 a
    // shot of 64 by 64 gets min(10, 7, 8) = 7.
    const int square = std::min({bDisplayInfo.width / shot.width, bDisplayInfo.height / shot.height, 8});
    // Rounds up, so that square * shifts reaches kSmoothing: with a square of 1 it takes 4 shifts
    // each way, with 3 it takes 2, and from 4 on a single one.
    const int shifts = (kSmoothing + square - 1) / square;
    Exposure exposure(shot);
    // Even rounds draw on black and odd ones on white. Halving i gives both rounds of a pair the
    // same shift, without which their difference would not be the ground alone.
    for (int i = 0; i < shifts * shifts * 2; ++i) {
        const int ground = i % 2 * 255;
        const auto shift = [&](int number, int pixels) {
            // Spreads the shifts evenly around zero: four of them lie at -3/8, -1/8, 1/8 and 3/8
            // of a point. The factor 2 / pixels turns pixels into the half pictures LookAt counts
            // in.
            return (float(number) + 0.5f - float(shifts) / 2) / float(shifts * square) * 2 / float(pixels);
        };
        bdBeginScene();
        bdSetViewport(0, 0, shot.width * square, shot.height * square);
        LookAt(points, axes, shot, shift(i / 2 % shifts, shot.width), shift(i / 2 / shifts, shot.height));
        bdClear(ground, ground, ground, 128, 1, 0, BCLEAR_COLOUR | BCLEAR_DEPTH);
        bdSetProjectionMode(BPROJECTION_PERSPECTIVE, 0);
        // The passes are bits: 3 takes 1 and 2 together, and 4 is the pass MakeActor gives to
        // see-through pieces, which must be blended over what is already there.
        for (const int passes : {3, 4}) baDrawActorInstance(instance, passes, 0);
        bdEndScene();
        bdFlip(0, 0, 0, 128, 0);
        // This reads the picture on show, so it has to follow the flip.
        exposure.Add(HostShownPicture(), square, ground);
    }
    return exposure.Develop();
}

// ---- Shots

bool Pose(_TBActorInstance* instance, const ModelShot& shot) {
    // An empty name asks for no move and leaves the rest pose.
    if (shot.pose == NameCRC{}) return true;
    const _TBActorAnimSegment* segment = baFindAnimSegmentByCRC(instance, shot.pose);
    if (!segment) return false;
    // The time is a fraction of the move: from 10 to 50, a time of 0.25 gives 10 + 10 = 20.
    const int moment = segment->start + int(float(segment->end - segment->start) * shot.time);
    baQueueNodeAnimNormal(instance, nullptr, segment, 1, moment, 0, nullptr, nullptr, 1);
    baUpdateNodes(instance, instance->rootNodeInstance, 0, nullptr);
    // The nodes were prepared in the rest pose before, so they are prepared again once the move
    // has changed them.
    baPrepActorInstance(instance, BPREP_NODES);
    return true;
}

ModelShotResult Take(const ModelShot& shot, _TBPackageIndex* package, _TBLightsource* light,
                     std::vector<uint8_t>& pixels) {
    bLoadPackageResources(package, 1u << BRES_TEXTURE, kDefaultResourceGroup, 0);
    auto* actor = static_cast<_TBActor*>(bLoadResource(package, kShotModel, BRES_ACTOR, kDefaultResourceGroup));
    if (!actor) return SHOT_NO_MODEL;
    _TBActorInstance instance;
    bInitActorInstance(&instance, actor, 1);
    // Comes before FindAxes, which reads the camera node's world matrix. The view is thus taken
    // from the rest pose and doesn't follow shot.pose.
    baPrepActorInstance(&instance, BPREP_NODES);
    const Axes axes = FindAxes(&instance, shot.turn);
    Light(light, axes);
    ModelShotResult result = SHOT_GOOD;
    _TBActorNodeInstance* const node = baFindNodeByCRC(instance.rootNodeInstance, shot.node);
    // A missing pose is reported ahead of a missing node, and either one leaves the pixels empty.
    if (!Pose(&instance, shot))
        result = SHOT_NO_POSE;
    else if (shot.node != NameCRC{} && !node)
        result = SHOT_NO_NODE;
    else
        pixels = Draw(&instance, baFindPosedPoints(&instance, node), axes, shot);
    baFreeActorInstance(&instance);
    return result;
}

_TBLightsource* StartStudio() {
    HostStart({});
    if (!bkInit(0, 0, BINIT_WHOLE_ARENA | BINIT_SILENT_LOG)) return nullptr;
    if (!bdOpenDisplay(kMaxShotWidth, kMaxShotHeight, 24, 24, BDISPLAY_NTSC)) return nullptr;
    bdSetRenderState(BRENDERSTATE_CULL, BCULL_NONE);
    bdSetRenderState(BRENDERSTATE_FILTER, BFILTER_LINEAR);
    bdSetRenderState(BRENDERSTATE_FOG, 0);
    bdSetRenderState(BRENDERSTATE_LIGHTING, 1);
    bdSetIdentityObjectMatrix();
    _TBLightsource* light = baCreateLight(nullptr, 0);
    baSetLightColour(light, kKeyLight, kKeyLight, kKeyLight);
    baSetAmbientLight(kAmbientLight, kAmbientLight, kAmbientLight);
    baEnableLight(light, 1);
    return light;
}

}  // namespace

int main() {
    _TBLightsource* const light = StartStudio();
    if (!light) return 1;
    // The shot arrives as raw bytes, so both programs must agree on the layout of ModelShot. The
    // package follows, packageBytes long. The loop ends when no further shot can be received.
    for (ModelShot shot; Receive(kSocket, &shot, sizeof shot);) {
        auto* image = static_cast<uint8_t*>(bkHeapAlloc(shot.packageBytes, BHEAP_DATA));
        if (!image || !Receive(kSocket, image, shot.packageBytes)) return 1;
        _TBPackageIndex* package = bFixupPackage("shot.gcp", 0, image, int(shot.packageBytes));
        std::vector<uint8_t> pixels;
        const ModelShotResult result = package ? Take(shot, package, light, pixels) : SHOT_NO_MODEL;
        // Closed only after Take has freed its instance, whose actor was loaded from this package.
        bkClosePackage(package);
        // The result goes first, and the pixels behind it are empty unless it is SHOT_GOOD.
        if (!Send(kSocket, &result, sizeof result) || !Send(kSocket, pixels.data(), pixels.size())) return 1;
    }
    bkShutdown();
    HostStop();
}
