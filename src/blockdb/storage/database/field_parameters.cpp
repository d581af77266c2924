/*
 * Reads and writes the format parameters of fields. For the second generation, one Pass function
 * for each structure lists the items in file order, and a Reader or a Writer decides which way
 * they go, so both directions share a layout. The first generation is read by separate Read
 * functions, and there is no writer for it. ReadParameters picks between the two at compile time,
 * and both fill the same structures.
 */
#include "blockdb/storage/database/field_parameters.h"

#include <span>

namespace {

constexpr uint32_t kHasOffset = 1 << 0;
constexpr uint32_t kIsNumber = 1 << 1;  ///< matters in texts only, but numbers and shapes have it, too
constexpr uint32_t kHasNull = 1 << 2;
constexpr uint32_t kHasCodePage = 1 << 3;
constexpr uint32_t kHasShapeKind = 1 << 4;
constexpr uint32_t kHasUnitWidth = 1 << 5;
// These masks cover the values of STextParameters::Case and Padding, so masked flags can be cast
// to the enumerations without a table.
constexpr uint32_t kCaseFlags = 0xF00;
constexpr uint32_t kPaddingFlags = 0xF000;

constexpr uint32_t FlagIf(bool condition, uint32_t flag) {
    return condition ? flag : 0;
}

// The layouts of the second generation. Each is written down once, as a function that passes its items
// through a reader or a writer.

class Reader {
public:
    explicit Reader(CCompStream& stream) : stream_(stream) {}

    void Number(uint32_t& value) { value = stream_.ReadVarUInt(7); }
    template <class Value>
    void Plain(Value& value) {
        // Takes the bytes just as they lie in memory. The type of a member passed here is thus
        // part of the file layout, and changing it changes what is read and written.
        stream_.ReadBytes(std::as_writable_bytes(std::span(&value, 1)));
    }

private:
    CCompStream& stream_;
};

class Writer {
public:
    void Number(uint32_t value) {
        // Seven bits go into each byte, lowest first, and the high bit says that more follow. 300
        // becomes 0xAC 0x02: its low bits 0x2C with 128 added, then 300 >> 7 = 2.
        for (; value > 127; value >>= 7)
            bytes.push_back(static_cast<std::byte>(value | 128));
        bytes.push_back(static_cast<std::byte>(value));
    }
    template <class Value>
    void Plain(const Value& value) {
        const auto plain = std::as_bytes(std::span(&value, 1));
        bytes.insert(bytes.end(), plain.begin(), plain.end());
    }

    std::vector<std::byte> bytes;
};

/// The value that is to be written, or room for the one that is to be read.
template <class Value>
Value& Present(std::optional<Value>& value) {
    // When reading, the optional is still empty and gets a value to be filled. When writing, the
    // flag was derived from has_value, so the value is there.
    return value ? *value : value.emplace();
}

template <class File, class Number>
void Pass(File& file, SNumberParameters<Number>& field) {
    // When writing, the flags follow from the field. When reading, this value is a mere
    // placeholder that Number replaces with the stored flags. The conditions below must therefore
    // test the flags and not the field, which is still at its defaults then.
    uint32_t flags =
        kIsNumber | FlagIf(field.offset != 0, kHasOffset) | FlagIf(field.nullValue.has_value(), kHasNull);
    file.Number(flags);
    file.Plain(field.codingId);
    // An offset of 0 is not stored; the reader keeps the default of 0.
    if (flags & kHasOffset) file.Number(field.offset);
    if (flags & kHasNull) file.Plain(Present(field.nullValue));
    file.Number(field.length);
}

template <class File>
void Pass(File& file, SFloatParameters& field) {
    // The cast selects the overload for the shared number parameters. Without it, this function
    // would call itself without end.
    Pass(file, static_cast<SNumberParameters<double>&>(field));
    file.Number(field.decimals);
}

template <class File>
void Pass(File& file, STextParameters& field) {
    uint32_t flags = FlagIf(field.offset != 0, kHasOffset) | FlagIf(field.isNumberCoded, kIsNumber) |
                     FlagIf(field.nullMarker.has_value(), kHasNull) |
                     FlagIf(field.codePage.has_value(), kHasCodePage) |
                     FlagIf(field.unitWidth.has_value(), kHasUnitWidth) |
                     static_cast<uint32_t>(field.letterCase) | static_cast<uint32_t>(field.padding);
    file.Number(flags);
    file.Plain(field.codingId);
    if (flags & kHasOffset) file.Number(field.offset);
    // For a reader these three lines unpack the flags; for a writer they put back what the field
    // already holds. They have to follow Number(flags), and the padding must be known before the
    // pads are passed.
    field.isNumberCoded = flags & kIsNumber;
    field.letterCase = static_cast<STextParameters::Case>(flags & kCaseFlags);
    field.padding = static_cast<STextParameters::Padding>(flags & kPaddingFlags);
    if (flags & kHasCodePage) file.Number(Present(field.codePage));
    if (flags & kHasUnitWidth) file.Number(Present(field.unitWidth));
    // The null marker comes after code page and unit width, although its flag is a lower bit. The
    // order of these lines is the file's order, not that of the flags.
    if (flags & kHasNull) file.Number(Present(field.nullMarker));
    // Both pads are present as soon as there is padding on either side; otherwise they stay 0.
    if (flags & kPaddingFlags) {
        file.Number(field.leftPad);
        file.Number(field.rightPad);
    }
    file.Number(field.length);
}

template <class File>
void Pass(File& file, SShapeParameters& field) {
    uint32_t flags = kIsNumber | FlagIf(field.kindCode.has_value(), kHasShapeKind);
    file.Number(flags);
    file.Plain(field.codingId);
    if (flags & kHasShapeKind) file.Number(Present(field.kindCode));
    file.Number(field.partLimit);
    file.Number(field.secondLimit);
    // The first number has no use here, but it must be passed to keep the following ones in place
    // and to write back what was read.
    for (double* number : {&field.unused, &field.scale, &field.origin.x, &field.origin.y})
        file.Plain(*number);
    file.Plain(field.extent);
}

// The layouts of the first generation.

void Read(CCompStream& stream, SIntegerParameters& field) {
    // One bit says whether a null value follows. The cast brings back negative numbers, so
    // 0xFFFFFFFF becomes -1. Neither column id nor offset is stored in this generation, and both
    // keep their defaults.
    if (stream.ReadBit()) field.nullValue = static_cast<int32_t>(stream.ReadVarUInt(5));
    field.length = stream.ReadVarUInt(5);
}

void Read(CCompStream& stream, SFloatParameters& field) {
    if (stream.ReadBit()) field.nullValue = stream.ReadDouble();
    field.decimals = stream.ReadVarUInt(5);
    field.length = stream.ReadVarUInt(5);
}

void Read(CCompStream& stream, STextParameters& field) {
    const uint32_t flags = stream.ReadVarUInt(5);
    field.length = stream.ReadVarUInt(5);
    // These are the flags of the second generation, eight bits lower.
    field.letterCase = static_cast<STextParameters::Case>(flags << 8 & kCaseFlags);
    field.padding = static_cast<STextParameters::Padding>(flags << 8 & kPaddingFlags);
    if (flags << 8 & kPaddingFlags) {
        field.leftPad = static_cast<uint32_t>(stream.ReadBits(8));
        field.rightPad = static_cast<uint32_t>(stream.ReadBits(8));
    }
    field.isNumberCoded = stream.ReadBit();
    // The second bit exists for number-coded texts only. The short circuit keeps it from being
    // read for others, which would shift everything after it.
    if (field.isNumberCoded && stream.ReadBit()) field.nullNumber = stream.ReadVarUInt(5);
}

void Read(CCompStream& stream, SShapeParameters& field) {
    // Indexed by the stored kind: 0 is a point, 1 a line, 2 an area and 3 a set of points, by the
    // codes that ShapeKindOf knows.
    constexpr std::array<uint32_t, 4> kKindCodes{52, 50, 51, 53};  // of the second generation
    field.partLimit = stream.ReadVarUInt(5);
    field.secondLimit = stream.ReadVarUInt(5);
    if (stream.ReadBit()) {
        const uint32_t kind = stream.ReadVarUInt(5);
        // An unknown kind has been consumed by now and leaves kindCode empty, so reading goes on
        // in step.
        if (kind < kKindCodes.size()) field.kindCode = kKindCodes[kind];
    }
    field.scale = stream.ReadDouble();
    // The sides come as least x, least y, upper x, upper y. The upper ones are then lowered by
    // one, from 100 to 99 for example, to match the inclusive extent of the second generation.
    // That subtraction is done unsigned, so the least int32_t wraps instead of overflowing.
    for (int32_t& side : field.extent)
        side = static_cast<int32_t>(stream.ReadVarUInt(5));
    // The upper sides are stored just outside the shapes.
    for (int32_t* side : {&field.extent[2], &field.extent[3]})
        *side = static_cast<int32_t>(static_cast<uint32_t>(*side) - 1);
}

}  // namespace

template <class Parameters, Generation kGeneration>
Parameters ReadParameters(CCompStream& stream) {
    Parameters parameters;
    if constexpr (kGeneration == Generation::first) {
        stream.ReadVarUInt(5);  // a version that says nothing
        Read(stream, parameters);
    } else {
        Reader reader(stream);
        Pass(reader, parameters);
    }
    return parameters;
}

template <class Parameters>
std::vector<std::byte> WriteParameters(const Parameters& parameters) {
    // Pass takes a reference it may write to, since it serves the reader as well; the copy keeps
    // the caller's parameters const.
    Parameters copy = parameters;
    Writer writer;
    Pass(writer, copy);
    return writer.bytes;
}

// The templates are defined in this source file, so other files can link just the combinations
// listed here. A new parameter structure needs its own lines, a Pass and, for the first
// generation, a Read.
template SIntegerParameters ReadParameters<SIntegerParameters, Generation::first>(CCompStream&);
template SIntegerParameters ReadParameters<SIntegerParameters, Generation::second>(CCompStream&);
template SFloatParameters ReadParameters<SFloatParameters, Generation::first>(CCompStream&);
template SFloatParameters ReadParameters<SFloatParameters, Generation::second>(CCompStream&);
template STextParameters ReadParameters<STextParameters, Generation::first>(CCompStream&);
template STextParameters ReadParameters<STextParameters, Generation::second>(CCompStream&);
template SShapeParameters ReadParameters<SShapeParameters, Generation::first>(CCompStream&);
template SShapeParameters ReadParameters<SShapeParameters, Generation::second>(CCompStream&);
template std::vector<std::byte> WriteParameters(const SIntegerParameters&);
template std::vector<std::byte> WriteParameters(const SFloatParameters&);
template std::vector<std::byte> WriteParameters(const STextParameters&);
template std::vector<std::byte> WriteParameters(const SShapeParameters&);
