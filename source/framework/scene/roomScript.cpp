/*
 * Turns the sections of a room's script into records for actors, effects, lights and the view.
 * ReadHeading takes a section's keyword and name; the reader for its kind then hands ReadBody a
 * table that pairs a field's keyword with a member to fill or a function to call. The functions
 * serve fields whose values go to several members, lie deeper in the record or are dropped. They
 * join their reads with &&, so the first that fails ends the field with 0.
 */
#include "scene/roomScript.h"

#include <algorithm>

int QGM_RoomScript::ReadHeading(int& keyword, std::string& name) {
    const bool isKeyword = GetNextToken(QGM_TOKEN_KEYWORD, keyword) == QGM_TOKEN_KEYWORD;
    if (!isKeyword || std::ranges::find(g_exploreSections, keyword) == std::end(g_exploreSections))
        return ReportUnexpected("a section");
    return GetNextToken(QGM_TOKEN_STRING, name) || ReportUnexpected("a name in quotes");
}

// ---- Places

int ReadTile(QGM_Parser& parser, int (&tile)[3]) {
    for (int& coordinate : tile)
        if (!ReadScriptValue(parser, coordinate, -kFarthestTile, kFarthestTile)) return 0;
    return 1;
}

// Each point overwrites the one before: a count of 2 with the points 1 0 3 and 5 0 3 leaves 5 0 3.
// A count of 0 succeeds and leaves the tile as it was.
int ReadLastTile(QGM_Parser& parser, int (&tile)[3]) {
    int count = 0;
    if (!ReadScriptValue(parser, count)) return 0;
    for (int i = 0; i < count; ++i)
        if (!ReadTile(parser, tile)) return 0;
    return 1;
}

// ---- Scenery

namespace {

using Actor = QGM_SceneActor;

int ReadAnimated(QGM_Parser& parser, Actor& actor) {
    return ReadScriptValue(parser, actor.isPlaying) && ReadScriptValue(parser, actor.anim);
}

int ReadAnimQueue(QGM_Parser& parser, Actor& actor) {
    // ANIMQUEUE has no value for whether to play, as ANIMATED has: naming the animation starts it.
    actor.isPlaying = 1;
    return ReadScriptValue(parser, actor.anim) && SkipNumbers<1>(parser) &&
           ReadScriptValue(parser, actor.animSpeed) && ReadScriptValue(parser, actor.animCount);
}

int ReadAnimQueue2(QGM_Parser& parser, Actor& actor) {
    return ReadAnimQueue(parser, actor) && ReadScriptValue(parser, actor.animQueued);
}

constexpr QGM_ScriptField<Actor> kActorFields[] = {
    {RoomWord("MESH"), &Actor::mesh},
    {RoomWord("ROTATION"), &Actor::rotation},
    {RoomWord("WAYPOINTS"), ReadPlace<Actor>},
    {RoomWord("WAYPOINTS2"), ReadPlace2<Actor>},
    {RoomWord("RECIEVELIGHT"), &Actor::receivesLight},
    {RoomWord("ANIMATED"), ReadAnimated},
    {RoomWord("ANIMQUEUE"), ReadAnimQueue},
    {RoomWord("ANIMQUEUE2"), ReadAnimQueue2},
    {RoomWord("EXITMARKER"), &Actor::exitMarker},
    {RoomWord("ENVMAP"), &Actor::hasEnvironmentMap},
    {RoomWord("SHADOWMESH"), &Actor::isShadowMesh},
};

}  // namespace

int ReadSceneActor(QGM_RoomScript& script, QGM_SceneActor& actor) { return script.ReadBody(kActorFields, actor); }

// ---- Effects

int ReadSound(QGM_Parser& parser, _ExpSound& sound) {
    // The second number is taken only so that the third lands in volume; pan stays as it was.
    return ReadScriptValue(parser, sound.frequency) && SkipNumbers<1>(parser) &&
           ReadScriptValue(parser, sound.volume) && ReadScriptValue(parser, sound.loop) &&
           ReadScriptValue(parser, sound.tracked);
}

namespace {

using Effect = QGM_SceneEffect;

int ReadEffectSound(QGM_Parser& parser, Effect& effect) {
    return ReadScriptValue(parser, effect.sound.package) && ReadScriptValue(parser, effect.sound.sample) &&
           ReadSound(parser, effect.sound);
}

int ReadNeverEnding(QGM_Parser& parser, Effect& effect) {
    // The word alone decides: its number is dropped, so even a 0 there sets this.
    effect.isNeverEnding = 1;
    return SkipNumbers<1>(parser);
}

constexpr QGM_ScriptField<Effect> kEffectFields[] = {
    {RoomWord("EFFECTNAME"), &Effect::effect},       {RoomWord("POSITION"), &Effect::position},
    {RoomWord("ORIENTATION"), &Effect::orientation}, {RoomWord("TIMEON"), &Effect::onTime},
    {RoomWord("TIMEOFF"), &Effect::offTime},         {RoomWord("TIMEOUT"), &Effect::lifetime},
    {RoomWord("STARTDELAY"), &Effect::startDelay},   {RoomWord("NEVERENDING"), ReadNeverEnding},
    {RoomWord("BLOCKSIZE"), &Effect::size},          {RoomWord("EFFECTSOUND"), ReadEffectSound},
};

}  // namespace

int ReadSceneEffect(QGM_RoomScript& script, QGM_SceneEffect& effect) {
    if (!script.ReadBody(kEffectFields, effect)) return 0;
    // Done after the body, so that the order of the fields doesn't matter: TIMEOUT 30, before or
    // after NEVERENDING, still ends as a lifetime of 1.
    if (effect.isNeverEnding) effect.lifetime = 1;
    return 1;
}

// ---- Light

int ReadSceneLight(QGM_RoomScript& script, QGM_SceneLight& light) {
    using Light = QGM_SceneLight;
    // POSITION is listed so that its three numbers are taken, though the record has no place for
    // them.
    constexpr QGM_ScriptField<Light> kFields[] = {
        {RoomWord("AMBIENTCOL"), &Light::ambient},
        {RoomWord("SUNCOL"), &Light::sun},
        {RoomWord("POSITION"), SkipField<3, Light>},
        {RoomWord("ORIENTATION"), &Light::direction},
    };
    return script.ReadBody(kFields, light);
}

// ---- The view

namespace {

using View = QGM_SceneView;
using Camera = QGM_CameraSettings;
using Limits = QGM_CameraLimits;

// A pointer to a member of the view can't reach into its camera, so the inner member is a template
// argument, and each field gets a function of its own.
template <auto kMember>
int Set(QGM_Parser& parser, View& view) {
    return ReadScriptValue(parser, view.camera.*kMember);
}

template <auto kLimits, auto kSide>
int Limit(QGM_Parser& parser, View& view) {
    return ReadScriptValue(parser, view.camera.*kLimits.*kSide);
}

template <auto kX, auto kZ, auto kAngle>
int SwingAt(QGM_Parser& parser, View& view) {
    return Set<kX>(parser, view) && Set<kZ>(parser, view) && Set<kAngle>(parser, view);
}

// ANGLE goes into yaw as it stands, in radians, while the swing's angles are degrees, which
// SwingYaw converts. FOGGY sets its flag and then gives the result of reading the five fog values.
constexpr QGM_ScriptField<View> kViewFields[] = {
    {RoomWord("CAM_NORTH"), Limit<&Camera::limits, &Limits::north>},
    {RoomWord("CAM_SOUTH"), Limit<&Camera::limits, &Limits::south>},
    {RoomWord("CAM_EAST"), Limit<&Camera::limits, &Limits::east>},
    {RoomWord("CAM_WEST"), Limit<&Camera::limits, &Limits::west>},
    {RoomWord("CAM_TOP"), Limit<&Camera::limits, &Limits::top>},
    {RoomWord("CAM_OVERNORTH"), Limit<&Camera::overhead, &Limits::north>},
    {RoomWord("CAM_OVERSOUTH"), Limit<&Camera::overhead, &Limits::south>},
    {RoomWord("CAM_OVEREAST"), Limit<&Camera::overhead, &Limits::east>},
    {RoomWord("CAM_OVERWEST"), Limit<&Camera::overhead, &Limits::west>},
    {RoomWord("CAM_OVERTOP"), Limit<&Camera::overhead, &Limits::top>},
    {RoomWord("CAM_HEIGHT"), Set<&Camera::height>},
    {RoomWord("TAR_HEIGHT"), Set<&Camera::targetHeight>},
    {RoomWord("DISTANCE"), Set<&Camera::distance>},
    {RoomWord("ANGLE"), Set<&Camera::yaw>},
    {RoomWord("MIN_SWING"), Set<&Camera::minSwing>},
    {RoomWord("MAX_SWING"), Set<&Camera::maxSwing>},
    {RoomWord("MINCAMANGLE"), SwingAt<&Camera::minSwingX, &Camera::minSwingZ, &Camera::minSwing>},
    {RoomWord("MAXCAMANGLE"), SwingAt<&Camera::maxSwingX, &Camera::maxSwingZ, &Camera::maxSwing>},
    {RoomWord("LEVEL_ENVMAP"), &View::environmentMap},
    {RoomWord("FOGGY"),
     [](QGM_Parser& parser, View& view) { return view.isFoggy = 1, ReadScriptValue(parser, view.fog); }},
};

}  // namespace

int ReadSceneView(QGM_RoomScript& script, QGM_SceneView& view) {
    if (!script.ReadBody(kViewFields, view)) return 0;
    // Needs the whole body, since limits may follow the swing in the script. With MIN_SWING -20,
    // MAX_SWING 20 and the default limits, the swing runs from x 0 to 32 x 250 = 8000, so a target
    // at x 2000 is a quarter of the way and is seen at -10 degrees.
    CompleteCamera(view.camera);
    return 1;
}
