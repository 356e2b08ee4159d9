/*
 * Walks a stored tree by its offsets and lists a place for each record: a node, then its subtree,
 * then its next sibling. Links become numbers in that list, so bLinkNodes can join native nodes
 * built in the same order.
 */
#include "bKernel/nodeTree.h"

#include <unordered_set>

namespace {

class TreeReader {
  public:
    TreeReader(const Reader& image, size_t links) : m_image(image), m_links(links) {}

    // A node that is met twice is no part of a tree.
    bool ReadRing(uint32_t first, int parent, int depth) {
        constexpr int kMaxDepth = 256;
        if (depth == kMaxDepth) return false;
        const int firstIndex = int(places.size());
        uint32_t offset = first;
        do {
            if (!m_found.insert(offset).second) return false;
            const int index = int(places.size());
            places.push_back({offset, parent});
            Reader in = m_image.At(offset + m_links);
            const uint32_t next = in.U32();
            in.Skip(8);
            const uint32_t child = in.U32();
            if (in.Failed()) return false;
            if (child) {
                places[index].firstChild = index + 1;
                if (!ReadRing(child, index, depth + 1)) return false;
            }
            // The subtree has just been added, so the list's size is the number the next sibling
            // will get. For a root with children A and B, numbered 0, 1 and 2, A's next is 2 and
            // B's is 1 again.
            places[index].next = next == first ? firstIndex : int(places.size());
            offset = next;
        } while (offset != first);
        return true;
    }

    std::vector<_TBNodePlace> places;

  private:
    const Reader& m_image;
    size_t m_links;
    std::unordered_set<uint32_t> m_found;
};

}  // namespace

std::vector<_TBNodePlace> bReadNodeTree(const Reader& image, uint32_t first, size_t links) {
    TreeReader tree(image, links);
    if (!tree.ReadRing(first, -1, 0)) return {};
    return std::move(tree.places);
}
