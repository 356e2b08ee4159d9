// The earliest contacts of a motion, in order, as far as the caller's array holds them.
#pragma once

#include <algorithm>

#include "bMaths/collision.h"

template <class Hit>  // a _TBCollisionInfo
class bContacts {
  public:
    bContacts(Hit* hits, int room) : m_hits(hits), m_room(room), m_wanted(hits[0].flags) {}

    uint32_t Wanted() const { return m_wanted; }
    int Count() const { return m_count; }

    void Insert(const Hit& contact) {
        if (m_count == m_room) {
            if (contact.t > m_hits[m_count - 1].t) return;
            m_count--;
        }
        Hit* const end = m_hits + m_count++;
        Hit* const place =
            std::lower_bound(m_hits, end, contact.t, [](const Hit& hit, float t) { return hit.t < t; });
        std::move_backward(place, end, end + 1);
        *place = contact;
        place->flags = m_wanted;
    }

  private:
    Hit* m_hits;
    int m_room, m_count = 0;
    uint32_t m_wanted;
};
