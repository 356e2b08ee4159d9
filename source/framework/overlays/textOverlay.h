// A piece of 16-bit text: a label, which is as large as its text, or a box, in which the text is wrapped and
// aligned.
// "@(A)" in a text shows a picture of a button; the letters are in textOverlay.cpp. "@(M)" is the one that opens
// menus, by its name: Start, or Escape on the keyboard, which also has the arrow keys' name for the stick, "@(D)".
// What follows "@(1)" or "@(2)" has the colour of that player's side, until "@(0)".
#pragma once

#include <string>

#include "bDisplay/font.h"
#include "overlays/overlay.h"

class QGM_FontResource;

enum QGM_ETextStyle : uint32_t {
    QGM_TEXT_UPPER = 0x1,
    QGM_TEXT_LOWER = 0x2,
    QGM_TEXT_COLOURBUTTONS = 0x4,  // buttons keep their own colours
    QGM_TEXT_TYPING = 0x8,         // set by StartVidiPrinting
    QGM_TEXT_BOX = 0x10,
    QGM_TEXT_SHADOW = 0x20,
    QGM_TEXT_PLATE = 0x40,  // on a dark plate, which is as strong as the text is white
    QGM_TEXT_INK = 0x80,    // for light ground, such as a box: what would be white is dark, but on a plate
};

enum QGM_ETextBoxAlign : uint32_t { QGM_BOX_LEFT = 1, QGM_BOX_RIGHT = 2, QGM_BOX_TOP = 4, QGM_BOX_BOTTOM = 8 };

constexpr size_t kLongestText = 255;

class QGM_StringOverlay : public QGM_Overlay {
  public:
    // A label.
    QGM_StringOverlay(float x, float y, const char16_t* text, QGM_FontResource* font, float r, float g, float b,
                      float a, uint32_t style, uint32_t extStyle);
    QGM_StringOverlay(float x, float y, const char16_t* text, QGM_FontResource* font, float r, float g, float b,
                      float a, float r2, float g2, float b2, float a2, uint32_t style, uint32_t extStyle);
    // A box, for which the extended style has QGM_TEXT_BOX. The spacing is added between lines.
    QGM_StringOverlay(float x, float y, float width, float height, float spacing, const char16_t* text,
                      QGM_FontResource* font, float r, float g, float b, float a, uint32_t style, uint32_t boxAlign,
                      uint32_t extStyle);

    void Update() override;
    void Draw(float alpha) override;

    void SetString(const char16_t* text, QGM_FontResource* font = nullptr);  // NULL: no text; the same font
    void FitInto(float width, float scale = 1);  // a label that is wider at this scale gets smaller letters
    void StartVidiPrinting(float interval, float delay);  // shows the text letter by letter; seconds
    void AddExtendedStyle(uint32_t style) { m_extStyle |= style; }
    void RemoveExtendedStyle(uint32_t style) { m_extStyle &= ~style; }

  protected:
    void Fit() override;

  private:
    void TypeLetter();
    int ShownLength() const;
    _TBFontFormatting Layout() const;
    void DrawPlate(float alpha) const;

    int MakeButton(_TBFontCallbackInfo* info) const;
    void ColourGlyph(_TBFontCallbackInfo* info) const;
    static int ShadowPrintCallback(EBFontCallbackReason reason, _TBFontCallbackInfo* info);
    static int FontPrintCallback(EBFontCallbackReason reason, _TBFontCallbackInfo* info);

    QGM_FontResource* m_font = nullptr;
    std::u16string m_text;
    uint32_t m_boxAlign = 0;
    uint32_t m_extStyle;
    float m_lineSpacing = 0;
    float m_typeDelay = 0, m_typeInterval = 0, m_typeTimer = 0;
    size_t m_typed = 0;
    float m_drawnAlpha = 1;
};
