/*
 * Moves the camera along its queue of cuts and pans. A task is started when it becomes the head;
 * Update then carries it on, places the camera on its goal where needed, and goes over to the
 * next. Each pan starts from wherever the camera is at that moment.
 */
#include "cutSceneCamera.h"

#include <algorithm>

#include "bMaths/quaternion.h"
#include "core/frameInfo.h"

void QGM_CutSceneCamera::AddTask(const Task& task) {
    m_tasks.push_back(task);
    if (m_tasks.size() == 1) StartHeadTask();
}

void QGM_CutSceneCamera::AddCutTask(const float* position, const float* orientation) {
    Task task;
    std::copy_n(position, 4, task.position);
    std::copy_n(orientation, 4, task.orientation);
    AddTask(task);
}

void QGM_CutSceneCamera::AddPanTask(const float* position, const float* orientation, float seconds,
                                    float smoothing) {
    // With a smoothing of 0 the camera would never leave its place, so that counts as 1.
    Task task = {.seconds = seconds, .smoothing = smoothing > 0 ? smoothing : 1, .isPan = true};
    std::copy_n(position, 4, task.position);
    std::copy_n(orientation, 4, task.orientation);
    AddTask(task);
}

void QGM_CutSceneCamera::StartHeadTask() {
    if (m_tasks.empty() || !m_tasks.front().isPan) return;
    std::ranges::copy(m_position, m_startPosition);
    std::ranges::copy(m_aim, m_startOrientation);
    m_pan.Begin(m_tasks.front().seconds);
}

void QGM_CutSceneCamera::EndHeadTask() {
    m_tasks.pop_front();
    StartHeadTask();
}

void QGM_CutSceneCamera::ClearTasks() {
    if (m_tasks.empty()) return;
    Place(m_tasks.back().position, m_tasks.back().orientation);
    m_tasks.clear();
}

void QGM_CutSceneCamera::Update() {
    if (m_tasks.empty()) return;
    Task& task = m_tasks.front();
    if (!task.isPan && std::exchange(task.isNew, false)) return;
    if (task.isPan && Pan(task)) return;
    // A lagging pan stops up to 2.5 units short. This comes before EndHeadTask, as the next pan
    // starts from here.
    if (!task.isPan || task.smoothing < 1) Place(task.position, task.orientation);
    EndHeadTask();
}

bool QGM_CutSceneCamera::Pan(const Task& task) {
    constexpr float kNear = 2.5f;
    float position[4], orientation[4];
    bmVectorLerp4(position, m_startPosition, task.position, m_pan.Way());
    bmQuatSlerp(orientation, m_startOrientation, task.orientation, m_pan.Way());
    // With 0.25 a camera 100 units behind does 25 in this picture and 18.75 in the next, if the
    // goal stands still.
    const float part = std::min(task.smoothing, 1.0f);
    bmVectorLerp4(m_position, m_position, position, part);
    bmQuatSlerp(m_aim, m_aim, orientation, part);
    // Asked before the step: the step that ends the time needs one more update to bring the camera
    // to the goal.
    const bool wasThere = m_pan.IsOver();
    m_pan.Step(g_frame.m_gameFrameTime);
    if (task.smoothing >= 1) return !wasThere;
    return !m_pan.IsOver() || bVectorSquaredDistance<3>(m_position, task.position) > kNear * kNear;
}
