// Loads, saves and deletes one file on a memory card, in steps that the game polls.
#pragma once

int bInitGameSave();
void bShutdownGameSave();

int bGameSaveActive();  // 1 while a card is written to or read: no reset then
