/*
 * Goes through a play's actions in order and turns them into events and positions of numbered
 * nodes in a Skeleton. A Stage keeps where the actors are and which way they face, so that later
 * lines and camera shots can be worked out; movements change the stage first and then copy the
 * result to the skeleton. Act picks a method by the first words of a line, from the two tables
 * near the end. Speech is awaited by the next line unless that begins with "meanwhile", whereas
 * walks and moves run on beside what follows.
 */
#include "cutscenes/director.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "cutscenes/shots.h"
#include "cutscenes/skeleton.h"
#include "models/moves.h"
#include "packing/sources.h"
#include "rooms/mistakes.h"

namespace {

constexpr float kTurnSeconds = 0.4f;
// Actors have nodes 2 to 21, so marks get 22 to 31, ten in all, and 32 is the camera's. Raising
// kMostActors takes marks away; at 30 the divisor in NodeAt would be zero.
constexpr int kFirstMark = kFirstNode + kMostActors;

class Director {
  public:
    Director(const Play& play, const std::filesystem::path& rooms) : m_play(play), m_stage(play, rooms) {
        for (const StageActor& actor : m_stage.m_actors) {
            // No event has been told yet, so these replace the skeleton's keys at frame 0 instead
            // of adding later ones.
            m_skeleton.Put(actor.actor->node, actor.at);
            m_skeleton.Turn(actor.actor->node, TurnTowards(-actor.ahead));  // models face -z
        }
    }

    std::vector<uint8_t> Direct() {
        Mistakes mistakes;
        for (const TextLine& line : m_play.actions)
            mistakes.Try(line.place, [&] { ReadingLine(line, [&] { Act(line); }); });
        mistakes.Throw();
        // Without this the scene could end in the middle of the last speech. A walk still under
        // way isn't awaited here; a play that needs its end says "wait NAME".
        AwaitSpeaker();
        return m_skeleton.Store();
    }

  private:
    struct Verb {
        const char* word;
        void (Director::*act)(const TextLine& line);
    };
    struct Deed {  // of an actor
        const char* word;
        void (Director::*act)(StageActor& actor, const TextLine& line);
    };
    static const Verb* FindVerb(const std::string& word);  // NULL when it means nothing
    static const Deed* FindDeed(const std::string& word);

    void Act(const TextLine& written) {
        // A copy, because "meanwhile" is taken off it. The words then have the same indexes either
        // way: in "meanwhile spider walks door" the actor is word 0, the deed word 1 and the
        // target word 2.
        TextLine line = written;
        if (line.words[0] == "meanwhile")
            line.words.erase(line.words.begin());
        else
            AwaitSpeaker();
        const std::string& word = line.words.at(0);
        // The order of these tests decides: "spider:" is speech, then the cast is searched, then
        // the verbs. An actor called "wide" would hide the camera's word.
        if (word.ends_with(':')) {
            Speak(m_stage.Get(word.substr(0, word.size() - 1)), line);
        } else if (StageActor* actor = m_stage.Find(word)) {
            const Deed* const deed = FindDeed(line.words.at(1));
            if (!deed) throw std::runtime_error("nobody can do '" + line.words[1] + "'");
            (this->*deed->act)(*actor, line);
        } else if (const Verb* verb = FindVerb(word)) {
            (this->*verb->act)(line);
        } else {
            throw std::runtime_error("'" + word + "' is neither in the cast nor means anything here");
        }
        // Options were looked up on the copy, so its record of them goes back to the written line,
        // which is the one that ReadingLine was given.
        written.asked.merge(line.asked);
    }

    void Tell(const StageActor& actor, const std::string& event) { m_skeleton.Tell(actor.actor->node, event); }

    void CheckMove(const StageActor& actor, const std::string& move) const {
        if (!actor.moves.contains(move))
            throw std::runtime_error(actor.actor->name + " has no move '" + move + "'");
    }

    // ---- Speech

    // One speaks at a time, with a gesture for as long as it takes. Everybody looks at the speaker.
    void Speak(StageActor& actor, const TextLine& line) {
        constexpr const char* kGestures[] = {"talk1", "talk2", "talk3"};
        // Act leaves this out after "meanwhile", but even then two must not speak at once. A walk
        // or move of the speaker's own is awaited as well.
        AwaitSpeaker();
        if (actor.isBusy) Await(actor);
        const bool isCall = actor.actor->model == "wimbo";  // whoever calls is seen on his belly, behind a flap
        const std::string* const wish = line.Find("move");
        // m_lines counts the speeches so far, whoever held them, so the gestures go talk1, talk2,
        // talk3 and then talk1 again.
        const std::string move = wish     ? *wish
                                 : isCall ? "openchestbreathe"
                                          : kGestures[m_lines % std::size(kGestures)];
        // A move that the play asks for must exist. A gesture picked here may be missing from the
        // model and is then left out below.
        if (wish) CheckMove(actor, move);
        for (const StageActor& other : m_stage.m_actors) {
            if (&other != &actor && other.seen && other.IsAlive())
                Tell(other, "lookatnode " + std::to_string(actor.actor->node));
        }
        // Without "to" the speaker looks at whoever spoke before, unless that was himself.
        // AwaitSpeaker clears m_speaker but leaves m_lastSpeaker for this.
        if (const std::string* to = line.Find("to"))
            LookAt(actor, *to);
        else if (m_lastSpeaker && m_lastSpeaker != &actor)
            Tell(actor, "lookatnode " + std::to_string(m_lastSpeaker->actor->node));
        if (actor.moves.contains(move)) Tell(actor, "defaultanim " + move);
        if (isCall) Tell(actor, "wimbobelly_anim");
        const std::string& lips = actor.actor->lips;
        // Speeches are numbered from 1 in the order of the play: the first in "residential2" is
        // "residential2_1". Putting one in between renumbers those behind it, and their sounds
        // must follow.
        Tell(actor, "speech " + m_play.name + '_' + std::to_string(++m_lines) + (lips.empty() ? "" : ' ' + lips));
        m_speaker = m_lastSpeaker = &actor;
    }

    // The wait is told before the idle move, so the gesture lasts as long as the speech. Clearing
    // m_speaker makes a second call do nothing.
    void AwaitSpeaker() {
        if (!m_speaker) return;
        Await(*m_speaker);
        Tell(*m_speaker, "defaultanim " + m_speaker->idle);
        m_speaker = nullptr;
    }

    void Await(StageActor& actor) {
        m_skeleton.Wait(actor.actor->node);
        actor.isBusy = false;
    }

    // ---- What actors do

    void Go(StageActor& actor, const TextLine& line, const char* move, const char* event) {
        CheckMove(actor, move);
        m_stage.Walk(actor, m_stage.PlaceOf(line.words.at(2)));
        // Put sets its key at the next step, which is the one that Tell then takes. After an event
        // at step 7 both get 8, so "walkto" finds the node at the goal already.
        m_skeleton.Put(actor.actor->node, actor.at);
        // The brackets are needed: event is a plain pointer, and adding ' ' to it directly would
        // move the pointer instead of joining text.
        Tell(actor, event + (' ' + std::to_string(NumberOf(line, "turn", kTurnSeconds))));
        // Nothing waits here, so other lines can go on during the walk. Await clears the flag.
        actor.isBusy = true;
    }
    void Walk(StageActor& actor, const TextLine& line) { Go(actor, line, "walk", "walkto"); }
    void Run(StageActor& actor, const TextLine& line) { Go(actor, line, "run", "runto"); }

    // At once. For a turn there must be something on a node.
    void Stand(StageActor& actor, const TextLine& line) {
        m_stage.Put(actor, m_stage.PlaceOf(line.words.at(2)));
        m_skeleton.Put(actor.actor->node, actor.at);
        Tell(actor, "snapto");
        // Comes last, since Face measures the direction from the actor's new place.
        if (const std::string* to = line.Find("to")) Face(actor, *to, 0);
    }

    // An actor is found at his own node; any other place borrows the next mark. The eleventh place
    // gets node 22 again and moves it from that step on, also for earlier events that named it.
    // Call this before the Tell that uses the number, or the key comes a step too late.
    int NodeAt(const std::string& target) {
        if (const StageActor* other = m_stage.Find(target)) return other->actor->node;
        const int mark = kFirstMark + m_marks++ % (Skeleton::kNodes - kFirstMark);
        m_skeleton.Put(mark, m_stage.PlaceOf(target));
        return mark;
    }

    // The new direction counts at once, though the turn takes its seconds, because later shots are
    // worked out from actor.ahead. Height is left out: a target at (3, 5, 4) from the actor gives
    // (0.6, 0, 0.8).
    void Face(StageActor& actor, const std::string& target, float seconds) {
        const Vector way = m_stage.PlaceOf(target) - actor.at;
        actor.ahead = bUnit(Vector{way.x, 0, way.z});
        Tell(actor, "facenode " + std::to_string(NodeAt(target)) + ' ' + std::to_string(seconds));
    }
    void Turn(StageActor& actor, const TextLine& line) {
        Face(actor, line.words.at(2), NumberOf(line, "seconds", kTurnSeconds));
    }

    // "ahead" ends the look and uses up no mark.
    void LookAt(const StageActor& actor, const std::string& target) {
        Tell(actor, target == "ahead" ? "stoplooking" : "lookatnode " + std::to_string(NodeAt(target)));
    }
    void Look(StageActor& actor, const TextLine& line) { LookAt(actor, line.words.at(2)); }

    void Do(StageActor& actor, const TextLine& line) {
        CheckMove(actor, line.words.at(2));
        Tell(actor, "anim " + line.words[2]);
        actor.isBusy = true;
    }
    void Keep(StageActor& actor, const TextLine& line) {
        CheckMove(actor, line.words.at(2));
        // Remembered because a speech may replace the default move, and AwaitSpeaker goes back to
        // this one.
        actor.idle = line.words[2];
        Tell(actor, "defaultanim " + actor.idle);
    }

    void Show(StageActor& actor, bool seen) {
        // Speak reads this, so that an actor out of sight isn't told to look at anybody. The event
        // itself goes to node 0, as it concerns a group and not the actor's node.
        actor.seen = seen;
        m_skeleton.Tell(0, (seen ? "showgroup " : "hidegroup ") + std::to_string(actor.actor->group));
    }
    void Appear(StageActor& actor, const TextLine&) { Show(actor, true); }
    void Vanish(StageActor& actor, const TextLine&) { Show(actor, false); }

    void Hold(StageActor& actor, const TextLine& line) {
        const std::string* const node = line.Find("node");
        // The thing that is held gets the event, with the holder's node in it. It must therefore
        // be in the cast, or Get has nothing to return.
        Tell(m_stage.Get(line.words.at(2)),
             "attachtochar " + std::to_string(actor.actor->node) + ' ' + (node ? *node : "righthand"));
    }
    void Drop(StageActor&, const TextLine& line) { Tell(m_stage.Get(line.words.at(2)), "detachfromchar"); }

    void Glow(StageActor& actor, const TextLine& line) {
        const std::string& effect = line.words.at(2);
        NoteName({effect, line.place});
        m_skeleton.Tell(actor.actor->node, effect + ' ' + std::to_string(NumberOf(line, "seconds", 3)),
                        "ANIMEFFECT");
    }

    // What else the game knows, in its own words.
    void Event(StageActor& actor, const TextLine& line) {
        std::string event = line.words.at(2);
        // Checked before the other words are joined on, so these reach the game as they were
        // written.
        CheckEvent(event);
        for (size_t i = 3; i < line.words.size(); ++i) event += ' ' + line.words[i];
        Tell(actor, event);
    }

    // ---- The camera

    // Another room comes with the new picture.
    template <Shot (*shot)(const TextLine& line, Stage& stage)>
    void Cut(const TextLine& line) {
        // Aim comes before Cut, so that the camera's keys are in place at the step of the cut. The
        // exchange empties m_nextRoom: one "goto" changes the rooms at one cut.
        const auto [from, to] = shot(line, m_stage);
        m_skeleton.Aim(from, to);
        m_skeleton.Cut();
        if (m_nextRoom) ShowRoom(*std::exchange(m_nextRoom, nullptr));
    }
    void Glide(const TextLine& line) {
        // Nothing waits for the camera, so the next line begins while it moves. A room chosen by
        // "goto" stays pending, as only a cut shows it.
        const auto [from, to] = WideShot(line, m_stage);
        m_skeleton.Aim(from, to);
        m_skeleton.Pan(NumberOf(line, "seconds", 3));
    }

    void GoTo(const TextLine& line) {
        const auto room = std::ranges::find(m_play.rooms, line.words.at(1), &PlayRoom::name);
        if (room == m_play.rooms.end()) throw std::runtime_error("the play has no room '" + line.words[1] + "'");
        // The stage changes rooms now, the picture at the next cut. Groups count from 1 and the
        // stage's rooms from 0, hence the subtraction. The pointer stays valid because the play is
        // const and outlives the director.
        m_nextRoom = &*room;
        m_stage.ShowRoom(size_t(room->group - 1));
    }
    void ShowRoom(const PlayRoom& room) {
        // Hides every other room, so it needn't know which one was shown before.
        for (const PlayRoom& other : m_play.rooms)
            if (&other != &room) m_skeleton.Tell(0, "hidegroup " + std::to_string(other.group));
        m_skeleton.Tell(0, "showgroup " + std::to_string(room.group));
    }

    // ---- Time and sounds

    void Pause(const TextLine& line) { m_skeleton.Pause(ToNumber(line.words.at(1))); }
    void Wait(const TextLine& line) { Await(m_stage.Get(line.words.at(1))); }

    void PlaySound(const TextLine& line, bool asMusic) {
        const std::string file = line.words.at(1) + ".wav";
        NoteName({file, line.place});
        const std::string volume = std::to_string(NumberOf(line, "volume", 1)),
                          pitch = std::to_string(NumberOf(line, "pitch", 1));
        // A looped sound "wind" gives "playsfx wind.wav 1.000000 1.000000 1 0": volume, pitch,
        // loop, music.
        m_skeleton.Tell(0, "playsfx " + file + ' ' + volume + ' ' + pitch + (line.Has("loop") ? " 1" : " 0") +
                               (asMusic ? " 1" : " 0"));
    }
    void Sound(const TextLine& line) { PlaySound(line, false); }
    void Music(const TextLine& line) { PlaySound(line, true); }
    void Silence(const TextLine& line) { m_skeleton.Tell(0, "stopsfx " + line.words.at(1) + ".wav"); }

    const Play& m_play;
    Stage m_stage;
    Skeleton m_skeleton;
    int m_lines = 0, m_marks = 0;
    StageActor* m_speaker = nullptr;  // who must come to an end before anything else happens
    StageActor* m_lastSpeaker = nullptr;
    const PlayRoom* m_nextRoom = nullptr;
};

template <class Row, size_t kCount>
const Row* FindRow(const Row (&rows)[kCount], const std::string& word) {
    // The word is a std::string, so this compares the text and not the pointers. The tables are
    // static, so a row that is found stays valid.
    const auto row = std::ranges::find_if(rows, [&](const Row& other) { return word == other.word; });
    return row == std::end(rows) ? nullptr : row;
}

const Director::Verb* Director::FindVerb(const std::string& word) {
    // Cut is made once for each shot, so a new shot needs a function of the same form and a row
    // here.
    static constexpr Verb kVerbs[] = {
        {"wide", &Director::Cut<WideShot>},
        {"glide", &Director::Glide},
        {"close", &Director::Cut<CloseShot>},
        {"both", &Director::Cut<SharedShot>},
        {"over", &Director::Cut<ShoulderShot>},
        {"pause", &Director::Pause},
        {"wait", &Director::Wait},
        {"sound", &Director::Sound},
        {"music", &Director::Music},
        {"stop", &Director::Silence},
        {"goto", &Director::GoTo},
    };
    return FindRow(kVerbs, word);
}

const Director::Deed* Director::FindDeed(const std::string& word) {
    // Appear and Vanish ignore the line. The others read words.at(2), which throws when the play
    // leaves the target out.
    static constexpr Deed kDeeds[] = {
        {"walks", &Director::Walk}, {"runs", &Director::Run},       {"stands", &Director::Stand},
        {"turns", &Director::Turn}, {"looks", &Director::Look},     {"does", &Director::Do},
        {"keeps", &Director::Keep}, {"appears", &Director::Appear}, {"vanishes", &Director::Vanish},
        {"holds", &Director::Hold}, {"drops", &Director::Drop},     {"event", &Director::Event},
        {"shows", &Director::Glow},
    };
    return FindRow(kDeeds, word);
}

}  // namespace

std::vector<uint8_t> DirectPlay(const std::filesystem::path& file, const std::filesystem::path& rooms) {
    // The director keeps a reference to the play, so it has to be a local that lives until Direct
    // returns.
    const Play play = ReadPlay(file);
    return Director(play, rooms).Direct();
}
