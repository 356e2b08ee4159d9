// A long sequence as a table: each step has a row with what it does when it begins, in each frame and when it ends.
// An action may ask for another step, which begins when the action has returned; the last request counts.
//     std::span<const QGM_StepRow<QGM_Race>> QGM_Race::Rows() {  // a static member: the actions are private
//         static constexpr QGM_StepRow<QGM_Race> kRows[] = {
//             {COUNTDOWN, &QGM_Race::ShowDigits, &QGM_Race::Count},
//             {LAPS, nullptr, &QGM_Race::Run, &QGM_Race::HideLaps}};
//         return kRows;
//     }
#pragma once

#include <algorithm>
#include <span>
#include <utility>

#include "bKernel/log.h"

template <class Owner>
struct QGM_StepRow {
    using Action = void (Owner::*)();

    int step;
    Action enter = nullptr;
    Action update = nullptr;
    Action leave = nullptr;
};

template <class Owner>
class QGM_Steps {
  public:
    using Row = QGM_StepRow<Owner>;

    // Before anything else of a step, its owner's onChange is called.
    QGM_Steps(Owner* owner, std::span<const Row> rows, typename Row::Action onChange = nullptr)
        : m_owner(owner), m_rows(rows), m_onChange(onChange) {}

    void Begin(int step) {
        const auto row = std::ranges::find(m_rows, step, &Row::step);
        if (!bkAssert(row != m_rows.end())) return;
        m_next = &*row;
        if (!m_acting) Change();
    }
    void Update(float seconds) {
        if (!m_row) return;
        Act(m_row->update);
        Change();
        m_time += seconds;
    }
    void Wait(float seconds) { m_time += seconds; }  // instead of an update

    int GetStep() const { return m_row ? m_row->step : -1; }  // -1 before the first one
    float GetTime() const { return m_time; }                  // seconds since it began

  private:
    void Act(typename Row::Action action) {
        m_acting = true;
        if (action) (m_owner->*action)();
        m_acting = false;
    }
    void Change() {
        while (m_next) {
            if (m_row) Act(m_row->leave);
            m_row = std::exchange(m_next, nullptr);
            m_time = 0;
            Act(m_onChange);
            Act(m_row->enter);
        }
    }

    Owner* m_owner;
    std::span<const Row> m_rows;
    typename Row::Action m_onChange;
    const Row* m_row = nullptr;
    const Row* m_next = nullptr;
    float m_time = 0;
    bool m_acting = false;
};
