// An animated puppet: `walk` (frames 0 to 10) takes its motion node 100 units towards -z, `nod` (20 to 30) takes it
// 50 to +x and `on` (30 to 40) goes on from there without a step; `still` is frame 50. The arm turns a quarter in
// each. The arm has events, whose texts are their frames.
#pragma once

#include <functional>

#include "actorTest.h"
#include "bActor/animUpdate.h"
#include "near.h"

class PuppetTest : public ActorTest {
  protected:
    void StartPuppet(int queueLength) {
        const std::array<float, 4> rest = {0, 0, 0, 1}, quarter = {0, 0, std::sqrt(0.5f), std::sqrt(0.5f)};
        ActorSource puppet = {
            .nodes =
                {{.name = "root"},
                 {.name = "motion",
                  .parent = 0,
                  .translation = {{0, {}}, {10, {0, 0, -100}}, {20, {}}, {30, {50}}, {40, {50}}}},
                 {.name = "arm",
                  .parent = 0,
                  .rotation = {{0, rest}, {10, quarter}, {20, rest}, {30, quarter}, {40, rest}, {50, quarter}}},
                 {.name = "hand", .parent = 2, .translation = {{0, {}}, {50, {50}}}}},
            .segments = {{"walk", 0, 10}, {"nod", 20, 30}, {"on", 30, 40}, {"still", 50, 50}}};
        for (const int frame : {40, 10, 4, 0, 20, 30, 50})
            puppet.nodes[2].events.push_back({frame, "ANIMEVENT", std::to_string(frame)});
        _TBActor* const actor = Load(puppet);
        m_puppet = bInitActorInstance(nullptr, actor, queueLength);
        bkCreateEvent("ANIMEVENT");
        bkTrapEventCallback("ANIMEVENT", OnEvent, this);
    }
    ~PuppetTest() override {
        if (m_puppet) baFreeActorInstance(m_puppet);
    }

    _TBActorNodeInstance* Node(const char* name) { return baFindNode(m_puppet->rootNodeInstance, name); }
    const _TBActorAnimSegment* Segment(const char* name) { return baFindAnimSegment(m_puppet, name); }

    void Play(const char* segment, uint32_t flags = 0, int repeats = 1, int speed = 0) {
        baQueueNodeAnimNormal(m_puppet, nullptr, Segment(segment), speed, speed < 0 ? Segment(segment)->end : -1,
                              flags, OnEnd, this, repeats);
    }

    int Update(float frames) {
        float way[4];
        const int playing = baUpdateNodes(m_puppet, m_puppet->rootNodeInstance, frames, way);
        for (int i = 0; i < 3; ++i) m_way[i] += way[i];
        return playing;
    }
    void Run(float frames, float step) {
        for (; frames > 0; frames -= step) Update(std::min(step, frames));
    }

    // Frames that the head entry and the last pose of a node stand at; -1 when nothing plays.
    float PlayedFrame(const char* node) {
        const _TBAnimQueueEntry* const entry = bPlayingEntry(Node(node));
        return entry ? float(entry->time1) / kTimePerFrame : -1;
    }
    float PosedFrame(const char* node) { return float(Node(node)->time) / kTimePerFrame; }

    _TBActorInstance* m_puppet = nullptr;
    std::string m_events;  // texts of those raised
    std::string m_ends;    // nodes whose entries ended, with a ! when flushed
    float m_way[4] = {};
    std::function<void()> m_onEvent, m_onFlush;

    static int OnEnd(EBQueueCallbackReason reason, _TBActorInstance* instance, _TBActorNodeInstance* node,
                     const _TBActorAnimSegment*, void* context) {
        auto* test = static_cast<PuppetTest*>(context);
        for (const char* name : {"root", "motion", "arm", "hand"}) {
            if (baFindNode(instance->rootNodeInstance, name) == node) test->m_ends += name;
        }
        test->m_ends += reason == BQUEUECALL_FLUSHED ? "! " : " ";
        if (reason == BQUEUECALL_FLUSHED && test->m_onFlush) test->m_onFlush();
        return 0;
    }

  private:
    static void OnEvent(const char*, const char* text, const _TBEventData* data, void* context) {
        auto* test = static_cast<PuppetTest*>(context);
        test->m_events += text + std::string(" ");
        EXPECT_EQ(bAnimEventInstance(data), test->m_puppet);
        EXPECT_EQ(bAnimEventNode(data), test->Node("arm"));
        if (test->m_onEvent) test->m_onEvent();
    }
};
