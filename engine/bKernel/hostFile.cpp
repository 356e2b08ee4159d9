#include "bKernel/file.h"

// The console is never connected to a development host, which is how its file server answers.
int bkHostOpenFileReadOnly(const char*, int*) { return 0; }
int bkHostCreateFile(const char*, int*) { return 0; }
int bkHostReadFromFile(int, void*, int) { return 0; }
int bkHostWriteToFile(int, const void*, int) { return 0; }
void bkHostSeekFile(int, int, EBHostSeekMode) {}
int bkHostTellFile(int) { return 0; }
void bkHostCloseFile(int) {}
