// A name that a script may write in place of a whole number.
#pragma once

struct _QGM_EnumDef {
    const char* name;
    int value;
};
