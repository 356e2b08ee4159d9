// Text in the console's built-in font: needs no package and no disc, so it can report disc errors.
// Coordinates are whole pixels of the current projection. The font stays in memory until it is freed.
#pragma once

int bdLoadROMFont();
void bdFreeROMFont();

// Returns the width of the last line; size 0 is the font's own. 0 when there is no font.
int bdPrintROMFont(const char16_t* text, int count, int x, int y, int red, int green, int blue, int alpha, int size,
                   int* lineHeight);
