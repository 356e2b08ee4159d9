// Stored trees of nodes. The siblings of a node form a closed ring, and each record holds four offsets in a row:
// the next and the previous sibling, the parent, the first child.
#pragma once

#include <span>
#include <vector>

#include "bKernel/reader.h"

struct _TBNodePlace {
    uint32_t offset;  // in the image
    int parent;       // by number; -1: none
    int next = 0, firstChild = -1;
};

// The ring that begins at an offset and all below it, depth first; the four offsets lie `links` bytes into a
// record. Empty when they don't make up a tree.
std::vector<_TBNodePlace> bReadNodeTree(const Reader& image, uint32_t first, size_t links);

// Links records that lie in that order.
template <class Node>
void bLinkNodes(std::span<Node> nodes, const std::vector<_TBNodePlace>& places) {
    for (size_t i = 0; i < nodes.size(); ++i) {
        nodes[i].next = &nodes[places[i].next];
        nodes[i].next->prev = &nodes[i];
        if (places[i].parent >= 0) nodes[i].parent = &nodes[places[i].parent];
        if (places[i].firstChild >= 0) nodes[i].firstChild = &nodes[places[i].firstChild];
    }
}
