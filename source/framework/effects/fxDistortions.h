// Effects that draw the captured scene in another way (screenFx.h). They run in real time, also when the game is
// slowed down.
#pragma once

#include "effects/fxInstance.h"

class QGM_FxDistortion : public QGM_FxInstance {
  public:
    ~QGM_FxDistortion() override;
    int Update(float seconds) override;

  protected:
    // Ends after the seconds that a parameter holds, or after its lifetime without one.
    explicit QGM_FxDistortion(QGM_FxStart& start, int durationParameter = -1);

    float Duration() const { return m_durationParameter < 0 ? 0 : Number(m_durationParameter); }
    float Progress() const;  // 0 to 1 over its duration

    float m_elapsed = 0;

  private:
    void ComeForward();

    int m_durationParameter;
};

// BLUR: copies that are shifted to all sides, which passes over the whole screen then brighten or darken.
class QGM_FxScreenBlur : public QGM_FxDistortion {
  public:
    explicit QGM_FxScreenBlur(QGM_FxStart& start) : QGM_FxDistortion(start) {}
    void Draw() override;
};

// TWIST: copies, each turned further than the one before.
class QGM_FxScreenTwist : public QGM_FxDistortion {
  public:
    explicit QGM_FxScreenTwist(QGM_FxStart& start);
    void Draw() override;

  private:
    int m_copies;
};

// The picture on a net whose points are moved.
class QGM_FxScreenGrid : public QGM_FxDistortion {
  protected:
    QGM_FxScreenGrid(QGM_FxStart& start, int durationParameter, int colourParameter);

    template <class Move>
    void DrawGrid(Move move) const;

  private:
    int m_columns, m_rows;
    int m_colourParameter;
};

// RIPPLE: rings run out from the centre and calm down.
class QGM_FxScreenRipple : public QGM_FxScreenGrid {
  public:
    explicit QGM_FxScreenRipple(QGM_FxStart& start) : QGM_FxScreenGrid(start, 2, 6) {}
    void Draw() override;
};

// VORTEX: the picture is drawn into a point, or swells out of it, and returns.
class QGM_FxScreenVortex : public QGM_FxScreenGrid {
  public:
    explicit QGM_FxScreenVortex(QGM_FxStart& start) : QGM_FxScreenGrid(start, 4, 8) {}
    void Draw() override;
};

// WARP: the middle of the picture is compressed and its edges are stretched.
class QGM_FxScreenWarp : public QGM_FxScreenGrid {
  public:
    explicit QGM_FxScreenWarp(QGM_FxStart& start) : QGM_FxScreenGrid(start, 2, 3) {}
    void Draw() override;
};
