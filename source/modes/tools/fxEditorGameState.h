// Shows the effect that the editor works on, and nothing else. The main stick turns the view while X is held.
#pragma once

#include "cameras/pivotCamera.h"
#include "fxEditor.h"
#include "states/resourceGameState.h"

class QGM_FxEditorGameState : public QGM_ResourceGameState {
  public:
    explicit QGM_FxEditorGameState(const char* name);

    void Update() override;
    void Draw() override;
    void PostDraw() override { m_fxEditor.DrawParams(); }
    void CreateGUI() override;

    CBPivotCamera m_pivotCamera;
    QGM_FxEditor m_fxEditor;
};
