/*
 * Feeds decoders with hand-written bits that contradict themselves and checks how each attempt
 * ends. The table of cases names a rule, a function that writes the bits, and the outcomes
 * expected of Start and of two calls of Decode. Small helpers write the parts that many heads
 * share, and OutcomeOf turns an exception into an enumerator that can be compared. Separate tests
 * cover decoding before Start, a number that is too wide and rules that do not exist.
 */
#include <functional>
#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "blockdb/storage/codecs/decompressor.h"
#include "blockdb/storage/writer/number_writer.h"
#include "framework/object/error.h"
#include "support/failure.h"

// Columns whose parts contradict each other. Each case writes a head and its values by hand.

namespace {

using writer::BitWriter;
using writer::Generation;

enum class Outcome { value, endOfFile, overrun, notSupported, memory, plain };

// GoogleTest finds this function by its name and prints outcomes with it. The names are indexed by
// the value of the enumerator, so both lists must keep the same order.
void PrintTo(Outcome outcome, std::ostream* out) {
    constexpr const char* kNames[]{"a value", "end of file", "over-run", "not supported", "memory", "plain"};
    *out << kNames[static_cast<int>(outcome)];
}

Outcome OutcomeOf(const std::function<void()>& body) {
    try {
        body();
        return Outcome::value;
    } catch (const CXJExceptionEx& error) {
        EXPECT_EQ(error.code, kXJFileError);
        return Outcome::endOfFile;
    } catch (const CArchiveException&) {
        return Outcome::overrun;
    } catch (const CNotSupportedException&) {
        return Outcome::notSupported;
    } catch (const CMemoryException&) {
        return Outcome::memory;
    } catch (const CException&) {
        // Reached only by a CException of none of the kinds above; this handler has to stay last
        // so that they can be told apart.
        return Outcome::plain;
    }
}

/// A tree over symbols, the first of which is the bit 0 and the second the bit 1.
void WriteTree(BitWriter& bits, const std::vector<uint32_t>& symbols,
               Generation generation = Generation::second) {
    writer::TreeWriter tree;
    for (const uint32_t symbol : symbols)
        tree.Count(symbol);
    tree.Build(writer::TreeShape::comb);
    tree.WriteHead(bits, generation);
}

/// Length codes without base or sum.
void WriteNumberHead(BitWriter& bits, const std::vector<uint32_t>& codes) {
    bits.WriteBits(0b10000, 5);
    WriteTree(bits, codes);
}

/// Texts of up to 4 characters that do not repeat.
void WriteTextRule(BitWriter& bits, uint32_t charWidth = 1) {
    bits.WriteBit(false);
    bits.WriteVarUInt(charWidth, 5);
    bits.WriteVarUInt(4, 5);
    bits.WriteBit(false);
}

/// Frequent words, of which the bit 0 ends a word and the bit 1 is "a".
void WriteOneLetter(BitWriter& bits) {
    WriteTree(bits, {0, 1});
    for (const uint32_t size : {2, 1, 2})  // entries, bytes of a character, characters
        bits.WriteVarUInt(size, 5);
    bits.WriteBits(0b01, 2);
    bits.WriteBytes(std::string(1, '\0'));
    bits.WriteBit(false);
    bits.WriteBytes("a");
}

// The outcomes first and second belong to two calls of Decode. They are compared only if Start
// succeeds, so cases that fail there leave them out.
struct Case {
    const char* what;
    GUID rule;
    std::function<void(BitWriter&)> write;
    Outcome start;
    Outcome first = Outcome::value;   ///< value
    Outcome second = Outcome::value;  ///< value
};

const Case kCases[]{
    {"a tree without leaves", rules::kNumbers,
     [](BitWriter& bits) {
         bits.WriteBits(0b10000, 5);
         bits.WriteVarUInt(0, 5);
         bits.WriteVarUInt(4, 5);
     },
     Outcome::overrun},
    {"a tree that leads back to its root", rules::kNumbers,
     [](BitWriter& bits) {
         bits.WriteBits(0b10000, 5);
         bits.WriteVarUInt(2, 5);
         bits.WriteVarUInt(4, 5);
         bits.WriteBits(0b0100, 4);
     },
     Outcome::overrun},
    {"more leaves than the file holds", rules::kNumbers,
     [](BitWriter& bits) {
         bits.WriteBits(0b10000, 5);
         // The count of 2^30 leaves is not refused as such; the bits run out while the tree is
         // read.
         bits.WriteVarUInt(1u << 30, 5);
         bits.WriteVarUInt(4, 5);
     },
     Outcome::endOfFile},
    {"a number of 33 raw bits", rules::kNumbers,
     [](BitWriter& bits) {
         // The bit 0 picks the code 4 * 33, which is followed by 32 raw bits and still accepted.
         // The bit 1 picks 4 * 34, which would need 33.
         WriteNumberHead(bits, {4 * 33, 4 * 34});
         bits.WriteBit(false);
         bits.WriteU32(1);
         bits.WriteBit(true);
     },
     Outcome::value, Outcome::value, Outcome::notSupported},
    {"a length code that the table lacks", rules::kNumbers,
     [](BitWriter& bits) {
         bits.WriteBits(0, 5);
         WriteTree(bits, {0, 1});
         writer::WriteNumberTable(bits, {0});
         // Bits are taken from the low end, so this is 0 and then 1. The table has one entry,
         // which serves the first value and leaves the second without any.
         bits.WriteBits(0b10, 2);
     },
     Outcome::value, Outcome::value, Outcome::notSupported},
    {"a word that the dictionary lacks", rules::kWords,
     [](BitWriter& bits) {
         WriteTextRule(bits);
         WriteTree(bits, {0, 1});
         writer::WriteCharacterTable(bits, {"ab"}, 1);
         bits.WriteBits(0b10, 2);
     },
     Outcome::value, Outcome::value, Outcome::notSupported},
    {"a dictionary entry of negative length", rules::kWords,
     [](BitWriter& bits) {
         WriteTextRule(bits);
         WriteTree(bits, {0});
         for (const uint32_t size : {1, 1, 4})  // entries, bytes of a character, characters
             bits.WriteVarUInt(size, 5);
         bits.WriteBit(true);
         bits.WriteVarUInt(1, 5);
         bits.WriteU32(0);
     },
     Outcome::memory},
    {"a dictionary longer than it says", rules::kWords,
     [](BitWriter& bits) {
         WriteTextRule(bits);
         WriteTree(bits, {0});
         for (const uint32_t size : {1, 1, 1})
             bits.WriteVarUInt(size, 5);
         bits.WriteBit(false);
         // The head promises one character in all, but the only entry claims two.
         bits.WriteVarUInt(2, 5);
         bits.WriteU32(0);
     },
     Outcome::memory},
    {"a text that never ends", rules::kSymbols,
     [](BitWriter& bits) {
         // The only symbol is "a", so nothing can end a text. Both calls must stop at the limit of
         // 4 characters and not wait for the end of the file.
         WriteTextRule(bits);
         WriteTree(bits, {0});
         writer::WriteCharacterTable(bits, {"a"}, 1);
     },
     Outcome::value, Outcome::memory, Outcome::memory},
    {"a text longer than the longest", rules::kSymbols,
     [](BitWriter& bits) {
         WriteTextRule(bits);
         WriteTree(bits, {0, 1});
         writer::WriteCharacterTable(bits, {std::string(1, '\0'), "a"}, 1);
         // From the low end this is four times "a" and the end, just the longest text allowed. In
         // the next value the fifth "a" goes beyond the limit.
         bits.WriteBits(0b01111, 5);
         bits.WriteBits(0b11111, 5);
     },
     Outcome::value, Outcome::value, Outcome::memory},
    {"characters without bytes", rules::kSymbols, [](BitWriter& bits) { WriteTextRule(bits, 0); },
     Outcome::notSupported},
    {"a word spelled with a later one", rules::kFrequentWords,
     [](BitWriter& bits) {
         WriteTextRule(bits);
         bits.WriteBit(false);
         WriteTree(bits, {0, 1});
         for (const uint32_t size : {2, 1, 3})
             bits.WriteVarUInt(size, 5);
         bits.WriteBits(0b01, 2);  // one character, "a"
         bits.WriteBytes("a");
         bits.WriteBits(0b01, 2);  // one more: the first, then the entry itself
         bits.WriteBits(0b10, 2);
     },
     Outcome::notSupported},
    {"a word longer than the longest", rules::kFrequentWords,
     [](BitWriter& bits) {
         WriteTextRule(bits);
         bits.WriteBit(false);
         WriteOneLetter(bits);
         // The same bits as in the case for symbols, but this decoder reports the excess with a
         // plain exception.
         bits.WriteBits(0b01111, 5);
         bits.WriteBits(0b11111, 5);
     },
     Outcome::value, Outcome::value, Outcome::plain},
    {"words longer than the longest without their last separator", rules::kFrequentWords,
     [](BitWriter& bits) {
         WriteTextRule(bits);
         bits.WriteBit(true);
         bits.WriteVarUInt(' ', 5);
         WriteOneLetter(bits);
         // Read from the low end: two letters, end of word, two letters, end of word, and an empty
         // word that closes the text.
         bits.WriteBits(0b0011011, 7);  // "aa aa"
         bits.WriteBits(0b0111011, 7);  // "aa aaa"
     },
     Outcome::value, Outcome::value, Outcome::plain},
    {"a dictionary shorter than it says", rules::kWords,
     [](BitWriter& bits) {
         WriteTextRule(bits);
         WriteTree(bits, {0});
         // The head promises 1000 characters and the entry has 2. Falling short is accepted; only
         // an excess is an error.
         for (const uint32_t size : {1, 1, 1000})
             bits.WriteVarUInt(size, 5);
         bits.WriteBit(false);
         bits.WriteVarUInt(2, 5);
         bits.WriteBytes("ab");
     },
     Outcome::value},
    {"a wide character in a narrow dictionary", rules::kFrequentWords,
     [](BitWriter& bits) {
         // The text rule gives a character one byte, and the dictionary gives it two.
         WriteTextRule(bits);
         bits.WriteBit(false);
         WriteTree(bits, {0});
         for (const uint32_t size : {0, 2, 0})
             bits.WriteVarUInt(size, 5);
     },
     Outcome::overrun},
    {"doubles beyond any integer", rules::kFloats,
     [](BitWriter& bits) {
         bits.WriteVarUInt(0x80000000, 5);  // the least exponent
         bits.WriteBit(false);
         bits.WriteBit(true);
         // A value this large fits no integer type, yet neither Start nor Decode may throw.
         bits.WriteDouble(1e300);
         WriteNumberHead(bits, {4});
     },
     Outcome::value},
};

TEST(CodecDamage, EndsInTheExceptionForIt) {
    for (const Case& test : kCases) {
        SCOPED_TRACE(test.what);
        BitWriter bits;
        test.write(bits);
        CCompStream stream(MakeMemorySource(bits.GetBytes()));
        const auto decoder = CreateDecompDispatcher(test.rule);
        const auto decode = [&] { decoder->Decode(stream); };
        EXPECT_EQ(OutcomeOf([&] { decoder->Start(stream); }), test.start);
        if (test.start != Outcome::value) {
            // Start has failed, so no particular outcome is expected here; the call only has to
            // end in an orderly way.
            TryRun(decode);  // does no harm either
            continue;
        }
        // Both calls read the same stream, so the second goes on where the first has stopped.
        EXPECT_EQ(OutcomeOf(decode), test.first);
        EXPECT_EQ(OutcomeOf(decode), test.second);
    }
}

TEST(CodecDamage, NothingIsReadBeforeTheStart) {
    // There are bytes to read, so the failure must come from the skipped Start and not from the
    // end of the data.
    const std::vector<std::byte> zeros(64);
    for (const GUID& rule : {rules::kNumbers, rules::kNumbers64, rules::kNumberRuns, rules::kFloats,
                             rules::kStringRanges, rules::kSymbols, rules::kWords, rules::kFrequentWords}) {
        CCompStream stream(MakeMemorySource(zeros));
        const CXJExceptionI error = GetFailure([&] { CreateDecompDispatcher(rule)->Decode(stream); });
        EXPECT_EQ(error.code, kXJMissing);
    }
}

TEST(CodecDamage, NumbersOfTwoStreamsHave32Bits) {
    BitWriter bits;
    bits.WriteBit(false);
    // The width 33 is one more than the 32 bits that a number of this rule may have.
    bits.WriteVarUInt(33, 5);
    CCompStream stream(MakeMemorySource(bits.GetBytes()));
    EXPECT_THROW(CreateDecompDispatcher(6)->Start(stream), CNotSupportedException);
}

TEST(CodecDamage, UnknownRulesAreRefused) {
    // The refusal comes when the decoder is created, before any stream is involved, for numbered
    // rules as well as for those named by a GUID.
    for (const uint32_t rule : {0, 7, 14, 23, 74, 201, 203, 271})
        EXPECT_THROW(CreateDecompDispatcher(rule), CNotSupportedException) << rule;
    EXPECT_THROW(CreateDecompDispatcher("83C74306-B871-433E-AFE0-9F904D44C555"_guid), CNotSupportedException);
}

}  // namespace
