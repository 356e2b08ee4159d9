#pragma once

int bInitActor();
void bShutdownActor();
