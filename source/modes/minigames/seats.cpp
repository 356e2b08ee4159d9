/*
 * Turns the stored player states into seats and counts them, and packs the controllers' buttons
 * into the bit masks that the rules take.
 */
#include "seats.h"

#include <algorithm>

QGM_Seats SeatsOf(const SG_Player_States& players) {
    QGM_Seats seats;
    for (int seat = 0; seat < kSeats; ++seat) {
        const bool isAI = players.isAI[seat];
        // A person always plays; a computer only while aiPlayersOn is set.
        seats[seat] = {players.character[seat], isAI, !isAI || players.aiPlayersOn};
    }
    return seats;
}

int CountPlaying(const QGM_Seats& seats) { return int(std::ranges::count(seats, true, &QGM_Seat::plays)); }

int CountPeople(const QGM_Seats& seats) { return int(std::ranges::count(seats, false, &QGM_Seat::isAI)); }

static QGM_SeatPad ReadPad(const QGM_Controller& controller) {
    QGM_SeatPad pad{.x = controller.m_sticks[0].x, .y = controller.m_sticks[0].y};
    for (int button = 0; button < QGM_BUTTON_COUNT; ++button) {
        // Each button has its own bit, so button 3 adds 8. The masks have room for 32 buttons.
        pad.held |= uint32_t(controller.m_buttons[button].level != 0) << button;
        pad.pressed |= uint32_t(controller.m_buttons[button].edge != 0) << button;
    }
    return pad;
}

QGM_SeatPads ReadSeatPads(const QGM_Seats& seats) {
    QGM_SeatPads pads;
    for (int seat = 0; seat < kSeats; ++seat) {
        if (!seats[seat].isAI) pads[seat] = ReadPad(g_controller[seat]);
    }
    return pads;
}

// Asks every controller, whether a person or a computer has the seat of that number.
bool AnyPressed(int button) {
    return std::ranges::any_of(g_controller, [=](const QGM_Controller& pad) { return pad.m_buttons[button].edge; });
}
