/*
 * Collects the indexes that an ini section describes. Load goes through the key names, takes each
 * path key as the start of one index, and looks up the other settings by the field number in that
 * key.
 */
#include "blockdb/index/index_ini.h"

#include "framework/object/error.h"
#include "framework/paths/ini_file.h"
#include "framework/paths/moniker.h"
#include "framework/text/compare.h"
#include "framework/text/number_text.h"
#include "platform/number.h"

namespace {

constexpr std::u16string_view kSection = u"Index";
constexpr std::u16string_view kField = u"Field";

/// Empty when the key is missing.
std::u16string ReadValue(std::u16string_view path, std::u16string_view key) {
    const CMyString text = GetProfileString(kSection, key, path);
    std::u16string_view value = text;
    const bool isQuoted =
        value.size() >= 2 && value.front() == value.back() && (value[0] == u'"' || value[0] == u'\'');
    // One pair of equal quotes is removed; a lone quote stays, as the value needs two characters.
    if (isQuoted) value = value.substr(1, value.size() - 2);
    return std::u16string(value);
}

}  // namespace

CIndexIniDesc CIndexIniDesc::Load(std::u16string_view path) {
    CIndexIniDesc descriptor;
    for (const CMyString& key : GetProfileKeyNames(kSection, path)) {
        if (!StrBeginsNoCase(key, kField)) continue;
        size_t digits = 0;
        const std::u16string_view behindField = key.View().substr(kField.size());
        // For "Field2Path" this gives field 2 and one digit, which leaves "Path" to compare.
        // "Field2Encoder" leaves "Encoder" and is passed over.
        const uint32_t field = platform::ParseUInt32(behindField, &digits);
        if (!StrEqualNoCase(behindField.substr(digits), u"Path")) continue;

        const std::u16string name = std::u16string(kField) + Int64ToText(field);
        const std::u16string encoder = ReadValue(path, name + u"Encoder");
        // One index without an encoder fails the whole load, including the indexes already
        // collected.
        if (encoder.empty()) ThrowNotSupportedException();
        descriptor.fieldIndexes.push_back(
            {.path = ResolveProfilePath(ReadValue(path, key), path),
             .encoder = platform::ParseUInt32(encoder),
             .field = field,
             .isSeparated = platform::ParseInt32(ReadValue(path, name + u"Separated")) > 0});
    }
    return descriptor;
}
