/*
 * Picks the set of readers for a database file by the version in its second 32-bit word, and
 * throws for an unknown version.
 */
#include "blockdb/storage/database/file_generation.h"

#include "framework/object/error.h"

const SFileGeneration& FindGeneration(CCompStream& stream) {
    stream.Seek(0);
    stream.ReadU32();
    const uint32_t version = stream.ReadU32();
    for (const SFileGeneration* generation : {&kFirstGeneration, &kSecondGeneration})
        if (generation->version == version) return *generation;
    ThrowNotSupportedException();
}
