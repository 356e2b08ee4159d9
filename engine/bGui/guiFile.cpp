/*
 * Builds menus from a resource file: the outer loop walks the elements in order, and LoadMenu
 * creates a menu and follows its items' offsets to their submenus. The reader is passed by value,
 * so reading a submenu leaves the caller's position alone. The allowance of menus is passed by
 * reference and so covers the whole file, nested menus included.
 */
#include <algorithm>

#include "bGui/gui.h"
#include "bKernel/file.h"
#include "bKernel/log.h"
#include "bKernel/package.h"
#include "bKernel/reader.h"

constexpr uint32_t kFirstEntry = 16;
constexpr uint32_t kEntryBytes = 8;
constexpr uint32_t kItemBytes = 44, kNameBytes = 32;
constexpr int kMaxMenus = 256;  // in a file: a menu that opens itself would never end

// A menu whose items begin where the reader stands. The submenus' bodies lie elsewhere in the file.
static _TBGuiElement* LoadMenu(Reader in, int id, uint32_t menuFlags, int& menusLeft) {
    _TBGuiElement* menu = menusLeft-- > 0 ? bgCreateMenu(menuFlags) : nullptr;
    if (!menu) return nullptr;
    menu->id = id;
    bkPrintf("LoadMenuResource\n");
    const int32_t count = in.I32();
    for (int i = 0; i < count && in.Fits(1, kItemBytes); ++i) {
        const std::span<const uint8_t> stored = in.Bytes(kNameBytes);
        // One byte longer than the stored name, so a name that fills all 32 bytes still ends in a
        // zero.
        char name[kNameBytes + 1] = {};
        std::copy(stored.begin(), stored.end(), name);
        const int32_t itemId = in.I32(), flags = in.I32();
        const uint32_t submenu = in.U32();
        bkPrintf("Adding menu item '%s' ID %d sub %d\n", name, itemId, submenu);
        bgAddMenuItem(menu, name, itemId,
                      submenu ? LoadMenu(in.At(size_t(submenu) + 8), itemId, BGUI_POPUP, menusLeft) : nullptr,
                      flags);
    }
    bkPrintf("LoadMenuResource DONE\n");
    return menu;
}

int bgLoadElementFile(_TBPackageIndex* package, const char* path) {
    int length = 0;
    const uint8_t* file = bkLoadFileByCRC(package, bkStringCRC(path), nullptr, &length);
    if (!file) {
        bkPrintf("bgLoadResourceFile: Could not load file '%s'\n", path);
        return 0;
    }
    Reader in(file, size_t(length));
    const int32_t count = in.I32();
    in.Seek(kFirstEntry);
    int loaded = 0, menusLeft = kMaxMenus;
    for (; loaded < count && in.Fits(1, kEntryBytes); ++loaded) {
        const int32_t id = in.I32(), kind = in.I32();
        if (kind != BGUI_MENU) continue;
        LoadMenu(in, id, 0, menusLeft);
        const int32_t items = in.I32();
        if (!in.Fits(items, kItemBytes)) break;
        // Count, items and padding together fill a multiple of 16 bytes, and the 4 bytes of the
        // count are already read. For 3 items, 4 + 132 + 15 = 151 rounds down to 144, so 140 are
        // skipped.
        in.Skip((4 + size_t(items) * kItemBytes + 15) / 16 * 16 - 4);
    }
    bkFreeFile(bkGetPackageID(package), file);
    if (loaded != count) {
        bkPrintf("bgLoadElementFile: *** '%s' is damaged ***\n", path);
        return 0;
    }
    bkPrintf("bgLoadElementFile: Loaded %d elements OK\n", loaded);
    return 1;
}
