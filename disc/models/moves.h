// Animations of a model, written as text:
//     anim NAME FRAMES [loop] [mirror=N]     60 frames last a second
//         NODE CHANNEL FRAME:VALUE...
//         event FRAME [NAME] TEXT...         for the game to hear; the name ANIMEVENT needn't be said
// Channels are x, y and z, turnx, turny and turnz (placement.h), and size, sizex, sizey and sizez; all are added to
// the rest pose, or multiplied with it. A move slows down where it turns back and at its ends; a ! behind a value
// keeps the speed. A loop goes round smoothly and needn't repeat its first value; when its last frame has another
// value, each round goes on from there. With mirror=N the right nodes do what the left ones do, N frames later.
// Animations of a used file leave out the nodes that a model lacks.
// The node "whole" is lifted where the model would sink into the floor, at y = 0.
#pragma once

#include "models/actorImage.h"
#include "models/model.h"

// Throws when the game doesn't know it.
void CheckEvent(std::string word);

// Adds the animations and the rest pose to the actor, whose nodes are those of the model.
void AddMoves(const Model& model, ActorSource& actor);
