/*
 * Moves the stream past what precedes the codec heads in first-generation runs, field by field, so
 * that RunLengthCodec::Start then finds both heads where they begin.
 */
#include "blockdb/storage/codecs/run_length_codec.h"

void SkipRunRule(CCompStream& stream, RunRule rule) {
    if (rule == RunRule::numbers) {
        if (stream.ReadBit() == 1) stream.ReadVarUInt(5);
        for (int i = 0; i < 2; ++i) {
            stream.ReadBit();
            stream.ReadVarUInt(5);
        }
        return;
    }
    stream.ReadBit();
    stream.ReadVarUInt(5);
    stream.ReadVarUInt(5);  // the longest value, which the codec's own head tells
    if (rule == RunRule::frequentWords) stream.ReadVarUInt(5);
    if (rule != RunRule::words) stream.ReadBit();
}
