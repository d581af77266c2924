#include "blockdb/index/encoders/soundex.h"

#include <algorithm>
#include <limits>

#include "blockdb/index/encoders/gram_tree.h"
#include "framework/text/letter_case.h"
#include "framework/text/utf16.h"

namespace {

constexpr uint32_t kFirstBits = 6;
constexpr uint32_t kSoundBits = 3;
constexpr uint32_t kSilent = 0;

/// The code of a character is its place.
CGramTree CodeByPlace(std::u16string_view characters, uint32_t others) {
    CGramTree codes;
    codes.AddString({}, others);
    for (size_t place = 0; place < characters.size(); ++place)
        if (characters[place] != u' ')
            codes.AddString(characters.substr(place, 1), static_cast<uint32_t>(place));
    return codes;
}

/// The code of a character is the number of its group. All others make the last group.
CGramTree CodeByGroup(std::u16string_view groups) {
    CGramTree codes;
    uint32_t group = 0;
    for (size_t i = 0; i < groups.size(); ++i)
        if (groups[i] == u' ')
            ++group;
        else
            codes.AddString(groups.substr(i, 1), group);
    codes.AddString({}, group + 1);
    return codes;
}

/// Lets letters with accents sound like those without.
CGramTree WithAccents(CGramTree codes) {
    const auto add = [&](char16_t accented, char16_t plain) {
        codes.AddString({&accented, 1}, codes.MatchLongest({&plain, 1}).value);
    };
    constexpr char16_t kFirstAccented = u'À';
    constexpr std::u16string_view kPlain = u"AAAAAAACEEEEIIIIDNOOOOO OUUUUYT";
    for (size_t i = 0; i < kPlain.size(); ++i)
        if (kPlain[i] != u' ') add(static_cast<char16_t>(kFirstAccented + i), kPlain[i]);
    // Š, Œ, Ž and Ÿ have these bytes in windows-1252, and texts may hold its bytes unconverted.
    constexpr std::pair<char16_t, char16_t> kBytes[]{{0x8A, u'S'}, {0x9A, u'S'}, {0x8C, u'O'}, {0x9C, u'O'},
                                                     {0x8E, u'Z'}, {0x9E, u'Z'}, {0x9F, u'Y'}};
    for (const auto& [byte, plain] : kBytes)
        add(byte, plain);
    return codes;
}

struct Alphabet {
    CGramTree first;
    CGramTree sounds;          ///< the first group is silent
    bool mergesSounds = true;  ///< neighbours that sound alike count once, else only equal letters do
};

// Made when they are first asked for: whoever only loads the library needs no memory for them.

const Alphabet& GetCensus() {
    static const Alphabet& census = *new Alphabet{
        .first = CodeByPlace(u"AEIUYOHWBPVFDTMNCSZKGJQXLR      0123456789", 58),
        .sounds = CodeByGroup(u"AEHIOUWY01 BFPV8 CGJKQSXZ56 DT3 L4 MN2 R7"),
    };
    return census;
}
const Alphabet& GetEuropean() {
    static const Alphabet& european =
        *new Alphabet{.first = WithAccents(GetCensus().first), .sounds = WithAccents(GetCensus().sounds)};
    return european;
}
const Alphabet& GetFrench() {
    static const Alphabet& french = *new Alphabet{
        .first = CodeByPlace(u" AÀÂBCÇDEÉÈÊFGHIÎÏJKLMNOÔPQRSTUÛVWXYZ", 37),
        .sounds = CodeByGroup(u"AÀÂÇEÈÉÊHIÎÏOÔUÛWY RVF CKQ BPDTL XZS MN GJ"),
        .mergesSounds = false,
    };
    return french;
}

struct CSndxDesc {
    std::u16string_view name;
    const Alphabet& (*getAlphabet)();
    uint32_t numberBytes;
    uint32_t mostSounds;
    uint32_t leadingZeros = 0;
};

constexpr uint32_t kAll = std::numeric_limits<uint32_t>::max();
constexpr CSndxDesc kDescriptions[]{
    {u"CENSUS-16", GetCensus, 2, 3},       {u"CENSUS-32", GetCensus, 4, 7},
    {u"CENSUS-L", GetCensus, 4, kAll},     {u"CENSUS-EUR-16", GetEuropean, 2, 3},
    {u"CENSUS-EUR-32", GetEuropean, 4, 7}, {u"CENSUS-EUR-L", GetEuropean, 4, kAll},
    {u"EXT-FR-16", GetFrench, 2, 3, 1},    {u"EXT-FR-32", GetFrench, 4, 8, 2},
    {u"EXT-FR-L", GetFrench, 4, kAll},
};

const CSndxDesc* FindDescription(std::u16string_view name) {
    const auto* found = std::ranges::find(kDescriptions, name, &CSndxDesc::name);
    return found == std::end(kDescriptions) ? nullptr : found;
}

/// Collects codes from the highest bit of the first byte on.
class BitString {
public:
    void Write(uint32_t code, uint32_t bits) {
        rest_ = rest_ << bits | code;
        restBits_ += bits;
        for (; restBits_ >= 8; restBits_ -= 8)
            bytes_ += static_cast<char16_t>(rest_ >> (restBits_ - 8) & 0xFF);
    }
    std::u16string Finish() {
        if (restBits_ > 0) Write(0, 8 - restBits_);
        return std::move(bytes_);
    }

private:
    std::u16string bytes_;
    uint32_t rest_ = 0;  ///< its lowest bits are not written yet
    uint32_t restBits_ = 0;
};

std::u16string Encode(std::u16string_view name, const CSndxDesc& description) {
    const auto& [first, sounds, mergesSounds] = description.getAlphabet();
    const std::u16string text = UpperCase(name);
    if (text.empty()) return {};

    BitString code;
    code.Write(0, description.leadingZeros);
    code.Write(first.MatchLongest(text).value, kFirstBits);
    // A sound that only repeats the first character's is left out, but its letter may come again.
    uint32_t previous = mergesSounds ? sounds.MatchLongest(text).value : kSilent;
    uint32_t soundsLeft = description.mostSounds;
    std::u16string_view rest = std::u16string_view(text).substr(CharUnits(text, 0));
    while (!rest.empty() && soundsLeft > 0) {
        const CGramTree::Match sound = sounds.MatchLongest(rest);
        const uint32_t current = mergesSounds ? sound.value : rest[0];
        if (sound.value != kSilent && current != previous) {
            code.Write(sound.value, kSoundBits);
            --soundsLeft;
        }
        previous = current;
        rest.remove_prefix(sound.units);
    }
    return code.Finish();
}

}  // namespace

std::optional<std::u16string> SoundexBytes(std::u16string_view name, std::u16string_view rules) {
    const CSndxDesc* description = FindDescription(rules);
    if (!description) return std::nullopt;
    return Encode(name, *description);
}

std::optional<uint32_t> SoundexNumber(std::u16string_view name, std::u16string_view rules) {
    const CSndxDesc* description = FindDescription(rules);
    if (!description) return std::nullopt;
    std::u16string bytes = Encode(name, *description);
    bytes.resize(description->numberBytes);
    uint32_t number = 0;
    for (const char16_t byte : bytes)
        number = number << 8 | byte;
    return number;
}
