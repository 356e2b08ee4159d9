/*
 * Keeps a text, prepares it when it is set and prints it in layers. SetString puts in button
 * names, changes the case and clears a label's size, so that Fit measures it anew; a box keeps the
 * size it was given. Draw puts the plate lowest, then the shadow, then the letters. While
 * measuring and printing, the font calls back with the overlay as context: MakeButton turns marks
 * into pictures or changes of colour, and ColourGlyph recolours glyphs. During typing Update
 * reveals the text step by step, and ShownLength tells Draw how far it has come.
 */
#include "overlays/textOverlay.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <string_view>

#include "bInput/pad.h"
#include "core/colour.h"
#include "core/frameInfo.h"
#include "core/utilities.h"
#include "resources/fileResources.h"
#include "resources/shared.h"
#include "resources/stringTable.h"

namespace {

constexpr float kShadowOffset = 1.5f;
constexpr uint8_t kGrey = 52;
constexpr QGM_Colour kInk = {16, 30, 64};
constexpr float kPlateHeight = 0.75f;  // of the line's
constexpr float kPlateInset = 3;       // of the middle of its ends from those of the text
constexpr QGM_Colour kPlateNavy = {24, 44, 94, 128}, kPlateAmber = {255, 170, 40, 128};
constexpr float kCrossSize = 0.7f;  // of the height of the letters
constexpr float kCrossRise = 1;
// ColourGlyph takes a glyph with this code for a button; MakeButton doesn't touch the code when it
// fills in a picture.
constexpr int32_t kEscapedGlyph = -1;
// The marks 0 to 2 become -13 to -11: the first ends a side's colour, the others pick
// kSideColours[0] and [1].
constexpr int32_t kFirstColourGlyph = -13, kLastColourGlyph = -11;  // without a size: the letters after it change
constexpr QGM_Colour kSideColours[] = {MakeColour(0.4f, 0.8f, 1), MakeColour(1, 0.8f, 0.4f)};

constexpr struct {
    char letter;
    QGM_ESharedTexture picture;
} kButtons[] = {{'T', QGM_TEXTURE_BUTTON_Y}, {'N', QGM_TEXTURE_BUTTON_B}, {'S', QGM_TEXTURE_BUTTON_B},
                {'C', QGM_TEXTURE_BUTTON_X}, {'X', QGM_TEXTURE_BUTTON_A}, {'Y', QGM_TEXTURE_BUTTON_A},
                {'L', QGM_TEXTURE_BUTTON_L}, {'R', QGM_TEXTURE_BUTTON_R}, {'Z', QGM_TEXTURE_BUTTON_Z},
                {'D', QGM_TEXTURE_STICK},    {'I', QGM_TEXTURE_CROSS}};

void NameButton(std::u16string& text, std::u16string_view mark, const char* key) {
    // Replaces the first such mark only.
    if (const size_t at = text.find(mark); at != text.npos) text.replace(at, mark.size(), g_strings->String(key));
}

void NameButtons(std::u16string& text) {
    const bool keyboard = biIsKeyboard(0);
    NameButton(text, u"@(M)", keyboard ? "STR_BUTTON_ESCAPE" : "STR_BUTTON_START");
    // Without a keyboard this mark stays in the text, and MakeButton shows the stick for it.
    if (keyboard) NameButton(text, u"@(D)", "STR_BUTTON_ARROWS");
}

// Line breaks are written \n and known by their small letter.
void MakeUpper(std::u16string& text) {
    utilStringUpper16(text.data());
    // Upper case has turned \n into \N; each pair is put right and then stepped over.
    for (size_t at = 0; (at = text.find(u"\\N", at)) != text.npos; at += 2) text[at + 1] = u'n';
}

}  // namespace

QGM_StringOverlay::QGM_StringOverlay(float x, float y, const char16_t* text, QGM_FontResource* font, float r,
                                     float g, float b, float a, uint32_t style, uint32_t extStyle)
    : QGM_StringOverlay(x, y, text, font, r, g, b, a, r, g, b, a, style, extStyle) {}

QGM_StringOverlay::QGM_StringOverlay(float x, float y, const char16_t* text, QGM_FontResource* font, float r,
                                     float g, float b, float a, float r2, float g2, float b2, float a2,
                                     uint32_t style, uint32_t extStyle)
    : m_extStyle(extStyle) {
    Init2(x, y, 0, 0, r, g, b, a, r2, g2, b2, a2, style);
    SetString(text, font);
}

QGM_StringOverlay::QGM_StringOverlay(float x, float y, float width, float height, float spacing,
                                     const char16_t* text, QGM_FontResource* font, float r, float g, float b,
                                     float a, uint32_t style, uint32_t boxAlign, uint32_t extStyle)
    : m_boxAlign(boxAlign), m_extStyle(extStyle), m_lineSpacing(spacing) {
    // Init comes second, as SetString would otherwise wipe the size of a text whose style lacks
    // QGM_TEXT_BOX.
    SetString(text, font);
    Init(x, y, width, height, r, g, b, a, style);
}

void QGM_StringOverlay::SetString(const char16_t* text, QGM_FontResource* font) {
    if (font) m_font = font;
    m_text = text ? text : u"";
    // Before the length check, since a name can be longer than its mark, and before the change of
    // case, so that names follow it too.
    NameButtons(m_text);
    if (m_text.size() > kLongestText)
        m_text = u"String too long";
    else if (m_extStyle & QGM_TEXT_UPPER)
        MakeUpper(m_text);
    else if (m_extStyle & QGM_TEXT_LOWER)
        utilStringLower16(m_text.data());
    // A width of 0 tells Fit that the label has yet to be measured.
    if (!(m_extStyle & QGM_TEXT_BOX)) SetSize(0, 0);
}

// A label is measured as soon as its font is there.
void QGM_StringOverlay::Fit() {
    if (m_halfWidth != 0 || !m_font || !m_font->m_font || m_text.empty()) return;
    float width, height;
    // With the callback that Draw uses, so that button pictures count with their own widths.
    bdFontExtent(m_font->m_font, m_text.data(), int(m_text.size()), &width, &height, FontPrintCallback, this);
    SetSize(width, height);
}

void QGM_StringOverlay::FitInto(float width, float scale) {
    Fit();
    // Shrinks, but doesn't go beyond the scale asked for: at scale 1, a text 300 wide gets 0.5 to
    // fit into 150, and one 100 wide stays at 1. The least width of 1 avoids dividing by 0 when
    // Fit had nothing to measure.
    scale = std::min(scale, width / std::max(2 * m_halfWidth, 1.f));
    SetInfo(QGM_INFO_SCALE, scale, scale, 0, 0);
}

// ---- Letter by letter

void QGM_StringOverlay::StartVidiPrinting(float interval, float delay) {
    // The first character shows at once, even during the delay.
    m_typed = 1;
    m_typeDelay = delay;
    m_typeInterval = m_typeTimer = interval;
    m_extStyle |= QGM_TEXT_TYPING;
}

void QGM_StringOverlay::Update() {
    if (m_extStyle & QGM_TEXT_TYPING) {
        // The timer stands still during the delay. An update types one step at most, however long
        // the frame, because TypeLetter starts the timer afresh.
        if (m_typeDelay > 0)
            m_typeDelay -= g_frame.m_frameTime;
        else if ((m_typeTimer -= g_frame.m_frameTime) <= 0)
            TypeLetter();
    }
    QGM_Overlay::Update();
}

// A button comes at once, without its closing parenthesis.
void QGM_StringOverlay::TypeLetter() {
    m_typeTimer = m_typeInterval;
    // SetString may have put in a shorter text meanwhile, and substr throws when it starts past
    // the end.
    const std::u16string_view rest = std::u16string_view(m_text).substr(std::min(m_typed, m_text.size()));
    // Of @(X) this takes three characters, enough to name the button; the parenthesis is a step of
    // its own.
    m_typed += rest.starts_with(u"@@") ? 2 : rest.starts_with(u'@') ? 3 : 1;
    if (m_typed >= m_text.size()) m_extStyle &= ~QGM_TEXT_TYPING;
}

// ---- Drawing

int QGM_StringOverlay::ShownLength() const {
    if (m_extStyle & QGM_TEXT_TYPING) return int(std::min(m_typed, m_text.size()));
    const size_t lastSpace = m_text.rfind(u' ');
    // SetString lets through kLongestText characters at most, so a box with exactly that many
    // counts as cut off.
    const bool cut = m_extStyle & QGM_TEXT_BOX && m_text.size() == kLongestText && lastSpace != m_text.npos;
    return int(cut ? lastSpace : m_text.size());  // a full box ends with a whole word
}

_TBFontFormatting QGM_StringOverlay::Layout() const {
    // The origin is the middle of the text and y points up, so the layout starts at the top left
    // corner.
    _TBFontFormatting layout = {
        .x = -m_halfWidth, .y = m_halfHeight, .width = 2 * m_halfWidth, .height = 2 * m_halfHeight};
    if (!(m_extStyle & QGM_TEXT_BOX)) return layout;
    layout.horizontal = m_boxAlign & QGM_BOX_LEFT    ? BALIGN_LEFT
                        : m_boxAlign & QGM_BOX_RIGHT ? BALIGN_RIGHT
                                                     : BALIGN_CENTRE;
    layout.vertical = m_boxAlign & QGM_BOX_TOP      ? BALIGN_TOP
                      : m_boxAlign & QGM_BOX_BOTTOM ? BALIGN_BOTTOM
                                                    : BALIGN_CENTRE;
    layout.wrap = 1;
    layout.spacing = m_lineSpacing;
    return layout;
}

// In rings round the line through the middle of the text, each of which blends into the next.
void QGM_StringOverlay::DrawPlate(float alpha) const {
    const auto colour = [this](int component) { return GetInfoIdx(QGM_INFO_COLOUR, component); };
    // The plate goes with white letters: its strength is the least of red, green and blue, so
    // white has it in full and (1, 0.5, 0) has none.
    const float whiteness = std::min({colour(0), colour(1), colour(2)});
    const float strength = whiteness * GetColour(3, QGM_CORNER_TOPLEFT) * alpha;
    const float height = kPlateHeight * m_halfHeight, length = m_halfWidth - kPlateInset;
    // From the middle line outwards: navy up to the height, a blend into amber over 0.8, amber for
    // another 0.8, then 0.8 in which it fades to nothing, for a soft edge.
    const struct {
        float radius;
        QGM_Colour colour;
    } rings[] = {{0, kPlateNavy},
                 {height, kPlateNavy},
                 {height + 0.8f, kPlateAmber},
                 {height + 1.6f, kPlateAmber},
                 {height + 2.4f, {255, 170, 40, 0}}};
    constexpr int kCorners = 24;
    bdSetTexture(0, nullptr);
    for (size_t ring = 1; ring < std::size(rings); ++ring) {
        // 24 pairs of an outer and an inner point, and the first pair once more to close the ring:
        // 50 in all.
        _TBPrimVertex strip[2 * kCorners + 2];
        for (int i = 0; i < int(std::size(strip)); ++i) {
            const auto& [radius, tint] = rings[ring - size_t(i % 2)];
            // The half step keeps the sine away from 0, where copysign would have no clear end to
            // choose. The corners lie at 7.5, 22.5 and so on to 352.5 degrees, 12 to either end,
            // and the gap from 352.5 to 7.5 is the straight top.
            const float angle = 2 * std::numbers::pi_v<float> * (float(i / 2) + 0.5f) / kCorners;
            const float x = std::sin(angle), y = std::cos(angle);
            strip[i] = {.x = std::copysign(length, x) + radius * x,
                        .y = radius * y,
                        .r = tint.r,
                        .g = tint.g,
                        .b = tint.b,
                        .a = ColourByte(strength, tint.a)};
        }
        bdDrawPrimitive(BPRIMKIND_TRISTRIP, strip, int(std::size(strip)));
    }
}

// The whiter a letter would be, the more of it is ink.
static void TurnToInk(_TBPrimVertex& colour) {
    // Pure red has no white in it and stays red, while full white becomes kInk. Holding this to
    // the full colour keeps the weights in mix from going negative.
    const int white = std::min<int>({colour.r, colour.g, colour.b, kFullColour.r});
    const auto mix = [&](uint8_t& value, int ink) {
        value = uint8_t((value * (kFullColour.r - white) + ink * white) / kFullColour.r);
    };
    mix(colour.r, kInk.r), mix(colour.g, kInk.g), mix(colour.b, kInk.b);
}

void QGM_StringOverlay::Draw(float alpha) {
    if (!m_font || !m_font->m_font || m_text.empty()) return;
    // ColourGlyph runs inside bdPrintFont with just the overlay as context, so it finds the alpha
    // here.
    m_drawnAlpha = alpha;
    if (m_extStyle & QGM_TEXT_PLATE) DrawPlate(alpha);
    const int length = ShownLength();
    _TBFontFormatting layout = Layout();
    _TBPrimVertex colour = MakeVertex(QGM_CORNER_TOPLEFT, alpha, 0, 0);
    if (m_style & QGM_STYLE_GREY) colour.r = colour.g = colour.b = kGrey;
    // Comes after the grey, which is then tinted as well. On a plate, which is dark, the letters
    // keep their light colour.
    if (m_extStyle & QGM_TEXT_INK && !(m_extStyle & QGM_TEXT_PLATE)) TurnToInk(colour);

    // Printed first, so that it lies under the letters. Its callback puts in the pictures but
    // leaves out ColourGlyph, which would paint over the black.
    if (m_extStyle & QGM_TEXT_SHADOW) {
        _TBFontFormatting shadow = layout;
        shadow.x += kShadowOffset;
        shadow.y -= kShadowOffset;
        bdPrintFont(m_font->m_font, m_text.data(), length, &shadow, 0, 0, 0, colour.a / 2, ShadowPrintCallback,
                    this);
    }
    bdPrintFont(m_font->m_font, m_text.data(), length, &layout, colour.r, colour.g, colour.b, colour.a,
                FontPrintCallback, this);
}

// ---- Buttons and gradients

int QGM_StringOverlay::ShadowPrintCallback(EBFontCallbackReason reason, _TBFontCallbackInfo* info) {
    if (reason == BFONT_CALLBACKGLYPH) return static_cast<QGM_StringOverlay*>(info->context)->MakeButton(info);
    const QGM_TextureResource* cross = g_textures[QGM_TEXTURE_CROSS];
    // The cross is known by its texture. It moves up in the shadow and in the text alike, since
    // FontPrintCallback ends up here too.
    if (reason == BFONT_GLYPHDRAWN && cross && info->glyph->texture == cross->m_texture) {
        for (int i = 0; i < 4; ++i) info->glyphVertices[i].y += kCrossRise;
    }
    return 1;
}

int QGM_StringOverlay::FontPrintCallback(EBFontCallbackReason reason, _TBFontCallbackInfo* info) {
    if (reason == BFONT_GLYPHDRAWN) static_cast<QGM_StringOverlay*>(info->context)->ColourGlyph(info);
    return ShadowPrintCallback(reason, info);
}

// An unknown letter shows nothing. A picture that isn't loaded takes no room.
int QGM_StringOverlay::MakeButton(_TBFontCallbackInfo* info) const {
    if (info->text[0] >= '0' && info->text[0] <= '2') {
        info->glyph->code = kFirstColourGlyph + info->text[0] - '0';
        return 1;
    }
    const auto button = std::ranges::find(kButtons, info->text[0], [](const auto& row) { return row.letter; });
    if (button == std::end(kButtons)) return 0;
    const QGM_TextureResource* picture = g_textures[button->picture];
    if (!picture || !picture->m_texture) return 1;

    const bool cross = button->picture == QGM_TEXTURE_CROSS;
    _TBFontGlyph& glyph = *info->glyph;
    glyph.texture = picture->m_texture;
    glyph.height = m_font->m_font->height * (cross ? kCrossSize : 1);
    // The others keep their proportions: a picture of 64 x 32 becomes twice as wide as the font is
    // high.
    glyph.width = cross ? glyph.height : glyph.height * float(picture->m_width) / float(picture->m_height);
    std::ranges::copy(std::array{0, 0, 1, 1}, glyph.u);
    std::ranges::copy(std::array{0, 1, 1, 0}, glyph.v);
    return 1;
}

// Of the player's side that the last mark before a letter names, or NULL.
static const QGM_Colour* FindSideColour(const _TBFontCallbackInfo& info) {
    // Searching backwards makes the nearest mark count, and a 0 mark ends the search without a
    // colour.
    for (const _TBFontGlyph* glyph = info.glyph; glyph >= info.glyphs; --glyph)
        if (glyph->code >= kFirstColourGlyph && glyph->code <= kLastColourGlyph)
            return glyph->code == kFirstColourGlyph ? nullptr : &kSideColours[glyph->code - kFirstColourGlyph - 1];
    return nullptr;
}

void QGM_StringOverlay::ColourGlyph(_TBFontCallbackInfo* info) const {
    // A side's colour goes before the gradient. Negative codes, such as those of buttons, are
    // passed over, and alpha is left alone, so the letters still fade with the text.
    if (const QGM_Colour* side = FindSideColour(*info); side && info->glyph->code >= 0) {
        for (int i = 0; i < 4; ++i)
            info->glyphVertices[i].r = side->r, info->glyphVertices[i].g = side->g,
            info->glyphVertices[i].b = side->b;
        return;
    }
    const bool button = info->glyph->code == kEscapedGlyph && m_extStyle & QGM_TEXT_COLOURBUTTONS;
    if (!button && !(m_style & QGM_STYLE_GRADIENTY)) return;
    for (int i = 0; i < 4; ++i) {
        const bool right = i & 2, top = i & 1;
        _TBPrimVertex& vertex = info->glyphVertices[i];
        if (button) {
            // In full colour the picture shows its own colours instead of a tint from the text;
            // its alpha stays.
            vertex.r = kFullColour.r, vertex.g = kFullColour.g, vertex.b = kFullColour.b;
        } else if (!top) {
            // The glyphs were printed in the colour of the top left corner, so just the lower
            // corners need another, with the alpha that Draw has kept.
            const _TBPrimVertex colour =
                MakeVertex(right ? QGM_CORNER_BOTTOMRIGHT : QGM_CORNER_BOTTOMLEFT, m_drawnAlpha, 0, 0);
            vertex.r = colour.r, vertex.g = colour.g, vertex.b = colour.b, vertex.a = colour.a;
        }
    }
}
