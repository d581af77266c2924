#pragma once

#include <cstdint>

/// What this program, with the component in it, asks of the system.
enum class Request {
    none,
    read,
    endedRead,    ///< not refused, but the file seems to end there
    damagedRead,  ///< not refused, but all bits are wrong
    openFile,
    allocate,
};

/// Lets the system refuse the n-th such request of this thread, counted from 1.
void RefuseRequest(Request request, uint32_t number);
/// Whether there were so many.
bool StopRefusing();
