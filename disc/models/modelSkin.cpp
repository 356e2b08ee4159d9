/*
 * Ties the points of a model's pieces to the nodes that move them. TieModel goes through the
 * nodes; for a soft piece it takes the bones of that node and of those below it, and Tie weighs
 * them by their distance to each point. A piece that isn't soft follows its own node with the full
 * weight. Each point adds one entry to piece.pulls, in the order of solid.points.
 */
#include <algorithm>

#include "models/model.h"

namespace {

// A node pulls along the lines that lead from it to the nodes below it; without any, from its place.
struct Bone {
    int node;
    Vector start, way;

    float DistanceTo(const Vector& point) const {
        const Vector offset = point - start;
        // A node without children has a way of length 0, and along = 0 then avoids 0 / 0 and
        // measures from its place.
        const float length = bDot(way, way), along = length == 0 ? 0 : bDot(offset, way) / length;
        return bLength(offset - way * std::clamp(along, 0.f, 1.f));
    }
};

bool IsWithin(const Model& model, int node, int outer) {
    return node == outer || (node >= 0 && IsWithin(model, model.nodes[node].parent, outer));
}

std::vector<Bone> BonesFrom(const Model& model, int outer) {
    std::vector<Bone> bones;
    for (int i = 0; i < int(model.nodes.size()); ++i) {
        if (!IsWithin(model, i, outer)) continue;
        const Vector place = InModel(model, i).at;
        const size_t before = bones.size();
        // Starting behind i relies on children coming after their parents in model.nodes.
        for (int child = i + 1; child < int(model.nodes.size()); ++child) {
            if (model.nodes[child].parent == i) bones.push_back({i, place, InModel(model, child).at - place});
        }
        if (bones.size() == before) bones.push_back({i, place, {}});
    }
    return bones;
}

// The nearest nodes pull, and a near one much harder than a far one.
std::vector<ModelPull> Tie(const Model& model, const std::vector<Bone>& bones, const Vector& point) {
    constexpr float kLeast = 0.03f;
    std::vector<ModelPull> pulls;
    for (const Bone& bone : bones) {
        // The floor of 0.1 keeps a point on the bone itself from an infinite weight. Twice the
        // distance leaves a sixteenth of the weight.
        const float distance = std::max(bone.DistanceTo(point), 0.1f), weight = std::pow(distance, -4.f);
        // A node with several children has several bones, of which the nearest counts, so that
        // branching doesn't add to its pull.
        const auto same = std::ranges::find(pulls, bone.node, &ModelPull::node);
        if (same == pulls.end())
            pulls.push_back({bone.node, weight, InModel(model, bone.node).Take(point)});
        else
            same->weight = std::max(same->weight, weight);
    }
    // Strongest first, so that resize drops the weakest, and so does the loop below, which stops
    // at pulls[0] at the latest. A share of 0.03 means that nodes about 2.4 times as far away as
    // the nearest fall out.
    std::ranges::sort(pulls, std::greater(), &ModelPull::weight);
    pulls.resize(std::min<size_t>(pulls.size(), kPulls));
    while (pulls.back().weight < pulls[0].weight * kLeast) pulls.pop_back();
    float sum = 0;
    for (const ModelPull& pull : pulls) sum += pull.weight;
    for (ModelPull& pull : pulls) pull.weight /= sum;
    return pulls;
}

}  // namespace

void TieModel(Model& model) {
    for (int i = 0; i < int(model.nodes.size()); ++i) {
        const Placement place = InModel(model, i);
        const std::vector<Bone> bones = BonesFrom(model, i);
        for (ModelPiece& piece : model.nodes[i].pieces) {
            for (const SolidPoint& point : piece.solid.points) {
                piece.pulls.push_back(piece.soft ? Tie(model, bones, place.Put(point.position))
                                                 : std::vector<ModelPull>{{i, 1, point.position}});
            }
        }
    }
}
