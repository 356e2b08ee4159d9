// Actors from models: model.h explains their text.
#pragma once

#include "kinds.h"

DiscData MakeActor(const DiscSource& source);
