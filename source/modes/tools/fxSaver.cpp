/*
 * Turns a definition into script text and writes it to a file of its own. PrintFx walks the rows
 * of the definition's kind and reads each parameter as its row says; Save writes the result and
 * sets a message, which Draw shows until its time runs out.
 */
#include "fxSaver.h"

#include <algorithm>
#include <cctype>

#include "bKernel/log.h"
#include "bKernel/package.h"
#include "bMaths/random.h"
#include "core/frameInfo.h"
#include "debug/debugDisplay.h"
#include "fxParameters.h"
#include "saving.h"

constexpr float kMessageSeconds = 6;

const char* FindTextureName(NameCRC texture) {
    return texture == NameCRC{} ? "" : bkFindFilenameByCRC(bNULLPackageId, texture);
}

std::string PrintFx(const _QGM_Fx& fx) {
    std::string text = FormatText("\"%s\" { %s ", fx.name, g_fxTypes[fx.type].upperCaseName);
    for (int i = 0; const QGM_FxParameter& row : g_fxParameters[size_t(fx.type)]) {
        const int parameter = i++;
        if (row.kind == QGM_FXPARAMETER_TEXTURE) {
            const char* const name = FindTextureName(fx.Name(parameter));
            // One unknown name gives up the whole text. A finished text is never empty, so Save
            // can take "" as failure.
            if (!name) return "";
            text += FormatText("\"%s\" ", name);
        } else if (row.kind == QGM_FXPARAMETER_NUMBER) {
            text += FormatText("%.3f ", double(fx.Number(parameter)));
        } else {
            text += FormatText("%d ", fx.Integer(parameter));
        }
    }
    return text + " } ";
}

int QGM_FxSaver::Save(const _QGM_Fx* fx) {
    m_timeLeft = kMessageSeconds;
    if (!fx) {
        m_message = "Not saved: no effect is selected";
        return 0;
    }
    const std::string text = PrintFx(*fx);
    if (text.empty()) {
        m_message = "Not saved: the name of a texture isn't known";
        return 0;
    }
    std::string file = FormatText("%s_%d", fx->name, bmRand());
    // Runs before the folder and ending are added, whose signs must stay. The unsigned char
    // matters, as isalnum isn't defined for negative values.
    std::ranges::replace_if(
        file, [](unsigned char c) { return !std::isalnum(c); }, '_');  // it names no folder
    const std::string path = "c:\\garno\\effects\\" + file + ".fxs";
    _TBDebugStream* const stream = bkCreateDebugStream(nullptr, path.c_str(), BSTREAM_FILE);
    const int saved = bkStreamPrintf(stream, "%s", text.c_str());
    bkDeleteDebugStream(stream);
    m_message = SavingText(saved);
    return saved;
}

void QGM_FxSaver::Draw(float x, float y) {
    if (m_timeLeft <= 0) return;
    // Counts down only while it is drawn.
    m_timeLeft -= g_frame.m_frameTime;
    Print(x, y, {100, 100, 100}, "%s", m_message);
}
