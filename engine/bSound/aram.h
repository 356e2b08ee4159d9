#pragma once

// Retires the transfers that have finished, which lowers their packages' counts and raises their events.
void bUpdateARAM();
