// The camera of a scene. It cuts and pans one task after the other, and a new task is seen in the next picture.
#pragma once

#include <deque>

#include "core/camera.h"

class QGM_CutSceneCamera : public QGM_Camera {
  public:
    QGM_CutSceneCamera() : QGM_Camera(QGM_AIM_ORIENTATION) {}

    void AddCutTask(const float* position, const float* orientation);
    // With a smoothing below 1 the camera lags behind, by that part of the way in each picture.
    void AddPanTask(const float* position, const float* orientation, float seconds, float smoothing);
    void ClearTasks();  // and jumps to where the last one leads
    void Update();

  private:
    struct Task {
        float position[4] = {}, orientation[4] = {};
        float seconds = 0, smoothing = 1;
        bool isPan = false;
        bool isNew = true;  // a cut waits for a picture
    };

    void AddTask(const Task& task);
    void StartHeadTask();
    void EndHeadTask();
    bool Pan(const Task& task);  // false when it is there

    std::deque<Task> m_tasks;
    QGM_TimeSpan m_pan;
    float m_startPosition[4] = {}, m_startOrientation[4] = {};
};
