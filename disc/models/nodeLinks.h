// Stored nodes name the next and the previous of their siblings, which form a ring, their parent and their first
// child.
#pragma once

#include <array>
#include <cstdint>
#include <vector>

// Nodes stand depth first, each with the number of its parent; place(number) is where one is stored.
template <typename Node, typename Place>
std::array<uint32_t, 4> NodeLinks(const std::vector<Node>& nodes, size_t number, const Place& place) {
    const int parent = nodes[number].parent;
    std::vector<size_t> siblings;
    size_t own = 0;
    for (size_t i = 0; i < nodes.size(); ++i) {
        if (nodes[i].parent != parent) continue;
        if (i == number) own = siblings.size();
        siblings.push_back(i);
    }
    const size_t count = siblings.size();
    const bool hasChild = number + 1 < nodes.size() && nodes[number + 1].parent == int(number);
    return {uint32_t(place(siblings[(own + 1) % count])), uint32_t(place(siblings[(own + count - 1) % count])),
            parent < 0 ? 0 : uint32_t(place(parent)), hasChild ? uint32_t(place(number + 1)) : 0};
}
