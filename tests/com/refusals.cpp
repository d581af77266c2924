/*
 * Replaces operators new and delete, and read, pread and open of the C library, so that a test can
 * make one chosen request fail. RefuseRequest sets the kind and a countdown, Refuses counts down
 * at requests of this kind, and StopRefusing ends it and tells whether it came to a refusal. This
 * state belongs to one thread, so others work on undisturbed.
 */
#include "com/refusals.h"

#include <algorithm>
#include <cerrno>
#include <cstdarg>
#include <cstdlib>
#include <functional>
#include <new>
#include <utility>

#include <fcntl.h>
#include <sys/syscall.h>
#include <unistd.h>

namespace {

thread_local Request refused = Request::none;
thread_local uint32_t requestsLeft = 0;  ///< until the one that is refused

bool Refuses(Request request) {
    // With 3 the countdown goes 2, 1, 0, and the third request fails. Then the kind is none, so
    // the next ones pass.
    if (request != refused || --requestsLeft > 0) return false;
    refused = Request::none;
    return true;
}

/// What a read answers that brought so many bytes.
ssize_t Spoil(void* buffer, ssize_t count) {
    if (Refuses(Request::endedRead)) return 0;
    if (!Refuses(Request::damagedRead)) return count;
    auto* const bytes = static_cast<unsigned char*>(buffer);
    // A failed read brings -1, which must not become a range that ends before it begins.
    std::transform(bytes, bytes + std::max<ssize_t>(count, 0), bytes, std::bit_not<unsigned char>());
    return count;
}

void* Allocate(size_t bytes) {
    // malloc may answer null for no bytes, which would look like a refusal.
    return Refuses(Request::allocate) ? nullptr : std::malloc(bytes > 0 ? bytes : 1);
}

}  // namespace

void RefuseRequest(Request request, uint32_t number) {
    requestsLeft = number;
    refused = request;
}

bool StopRefusing() {
    return std::exchange(refused, Request::none) == Request::none;
}

// These take the place of those of the libraries.

void* operator new(size_t bytes) {
    if (void* memory = Allocate(bytes)) return memory;
    throw std::bad_alloc();
}
void* operator new(size_t bytes, const std::nothrow_t&) noexcept {
    return Allocate(bytes);
}
void operator delete(void* memory) noexcept {
    std::free(memory);
}
void operator delete(void* memory, size_t) noexcept {
    std::free(memory);
}

extern "C" ssize_t pread(int file, void* buffer, size_t count, off_t position) {
    // The kernel is called directly, as pread would lead back here.
    if (!Refuses(Request::read)) return Spoil(buffer, syscall(SYS_pread64, file, buffer, count, position));
    errno = EIO;
    return -1;
}
extern "C" ssize_t read(int file, void* buffer, size_t count) {
    if (!Refuses(Request::read)) return Spoil(buffer, syscall(SYS_read, file, buffer, count));
    errno = EIO;
    return -1;
}
extern "C" int open(const char* path, int how, ...) {
    std::va_list more;
    va_start(more, how);
    // Without O_CREAT callers may leave out the third argument, which must not be read then.
    const mode_t mode = how & O_CREAT ? va_arg(more, mode_t) : 0;
    va_end(more);
    if (!Refuses(Request::openFile)) return static_cast<int>(syscall(SYS_openat, AT_FDCWD, path, how, mode));
    errno = EMFILE;
    return -1;
}
