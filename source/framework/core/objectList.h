// A list of borrowed objects, walked from the newest to the oldest. Members may come and go during a walk, and
// walks may run inside each other: a walk leaves out what was removed, and what was added since it began.
#pragma once

#include <algorithm>
#include <vector>

template <class T>
class QGM_ObjectList {
  public:
    class Walk {
      public:
        explicit Walk(QGM_ObjectList& list) : m_list(list), m_next(list.m_objects.size()) {
            ++list.m_walks;
            ++*this;
        }
        Walk(const Walk&) = delete;
        ~Walk() {
            if (--m_list.m_walks == 0) std::erase(m_list.m_objects, nullptr);
        }

        Walk& operator++() {
            m_object = nullptr;
            while (!m_object && m_next > 0) m_object = m_list.m_objects[--m_next];
            return *this;
        }
        T* operator*() const { return m_object; }
        bool operator!=(std::nullptr_t) const { return m_object; }

      private:
        QGM_ObjectList& m_list;
        size_t m_next;
        T* m_object = nullptr;
    };

    Walk begin() { return Walk(*this); }
    std::nullptr_t end() { return nullptr; }

    void Add(T* object) { m_objects.push_back(object); }
    void Remove(T* object) {
        auto place = std::find(m_objects.begin(), m_objects.end(), object);
        if (place == m_objects.end()) return;
        if (m_walks)
            *place = nullptr;
        else
            m_objects.erase(place);
    }

    T* Newest() { return *begin(); }
    int Count() const { return int(m_objects.size() - std::count(m_objects.begin(), m_objects.end(), nullptr)); }

  private:
    std::vector<T*> m_objects;  // oldest first
    int m_walks = 0;
};
