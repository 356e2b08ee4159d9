/*
 * Joins the effect editor to a pivot camera that shares its pad: the camera moves only in updates
 * in which TakesPad says that the editor leaves the pad free.
 */
#include "fxEditorGameState.h"

#include "bMaths/pi.h"
#include "core/displaySettings.h"

QGM_FxEditorGameState::QGM_FxEditorGameState(const char* name)
    : QGM_ResourceGameState(name), m_fxEditor(this, 1, 1) {
    m_pivotCamera.SetInfo(0, 0, 0, kPi / 4, kPi * 7 / 4, 0, 25, BPIVOT_INVERT);
    m_pivotCamera.SetDistance(625, 0, 6250);
    m_pivotCamera.SetupAutoBindings(0);
    g_displaySettings.SetupCameraInstance(&m_pivotCamera);
    m_pivotCamera.Activate();
}

void QGM_FxEditorGameState::Update() {
    QGM_ResourceGameState::Update();
    if (!m_paused && !m_fxEditor.TakesPad()) m_pivotCamera.Update(1);
    // Called even while paused, as the editor checks m_paused itself.
    m_fxEditor.Update();
}

void QGM_FxEditorGameState::Draw() {
    QGM_ResourceGameState::Draw();
    m_fxEditor.Draw();
}

void QGM_FxEditorGameState::CreateGUI() {
    QGM_ResourceGameState::CreateGUI();
    m_pivotCamera.TakeBackZoom();  // the stick opened the menus
    m_fxEditor.CreateGUI();
}
