// Tunes how a face follows speech. Choose a definition in the menu "Lip Sync", set how far nodes turn and move with
// the voice, and hear a line with it. The definition in the scripts stays as it is.
#pragma once

#include "cameras/pivotCamera.h"
#include "effects/fxData.h"
#include "effects/fxTypes.h"
#include "fxSaver.h"
#include "sound/lipSyncData.h"
#include "states/resourceGameState.h"

struct _QGM_GuiItem;

enum QGM_ELipSyncEditorMode { QGM_LIPSYNC_VIEW, QGM_LIPSYNC_CHOOSE, QGM_LIPSYNC_CHANGE };

class QGM_LipSyncEditor : public QGM_ResourceGameState {
  public:
    explicit QGM_LipSyncEditor(const char* name);
    ~QGM_LipSyncEditor() override;

    void Update() override;
    void PostDraw() override;
    void CreateGUI() override;
    int Activate() override;

    void Edit(const _QGM_Fx& definition);  // a copy
    int SaveLipSync() { return m_saver.Save(&m_lipSync); }

    _QGM_Fx m_lipSync;  // as it is changed

  private:
    static int GuiCallback_LsEditor(_QGM_GuiItem item, void* context);

    void SetNewCharacter(int character);
    void SetRow(int row);
    void SetColumn(int column);
    void ModifyField(int steps);
    void SetAdditionalNodeProperties();
    void ResetNode();
    void PlaySpeech();

    void UpdateView();
    void UpdateChoice();
    void UpdateChange();
    void DrawRow(int row, float y) const;
    void DrawHelp() const;
    void DrawAxis() const;

    int Character() const { return m_lipSync.Integer(0); }
    int IsEnabled(int row) const { return m_lipSync.Integer(LipSyncParameter(row)); }
    float Value(int column) const { return m_lipSync.Number(LipSyncParameter(m_row) + column); }
    _TBActorNodeInstance* Node() const;  // of the row; NULL when the character lacks it

    CBPivotCamera m_pivotCamera;
    float m_rise = 85;  // of the camera's focus above the neck
    QGM_ActorResource* m_actor = nullptr;
    QGM_ELipSyncEditorMode m_mode = QGM_LIPSYNC_VIEW;
    int m_row = 0;     // a node
    int m_column = 0;  // the node itself, then its nine values
    QGM_FxSaver m_saver;
};
