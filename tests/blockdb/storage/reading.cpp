/*
 * Opens databases from bytes in memory and turns their records into text, so that tests can
 * compare whole records as strings. ShowRecord asks for every field in file order and joins what
 * Show makes of each value.
 */
#include "blockdb/storage/reading.h"

#include <numeric>

#include <unicode/unistr.h>

#include "values/types/conversion.h"

CMyUnkPtr<CKTLLDatabaseXI> OpenTable(const std::vector<std::byte>& file, CKTLLDatabaseXI::Options options) {
    return MakeCounted<CKTLLDatabaseXI>(std::make_unique<CCompStream>(MakeMemorySource(file)),
                                        std::move(options));
}

std::string Show(const CRDataType* value) {
    // A missing value is one that could not be read, which differs from a stored null.
    if (!value) return "unreadable";
    if (value->IsNull()) return "null";
    std::string text;
    if (const auto* shape = value->Get<CMyUnkPtr<CShape32I>>()) {
        for (uint32_t part = 0; part < (*shape)->GetPartCount(); ++part) {
            if (part > 0) text += " |";
            // The blank goes before each point but the very first, so a new part yields " |" and
            // then " 5,6".
            for (const SPoint32 point : (*shape)->GetPart(part))
                text += (text.empty() ? "" : " ") + std::to_string(point.x) + "," + std::to_string(point.y);
        }
        return text;
    }
    // toUTF8String appends, and text is still empty here.
    icu::UnicodeString(ValueToText(*value).value_or(u"no text").c_str()).toUTF8String(text);
    return text;
}

std::string ShowRecord(CKTBlockI& block, uint32_t index) {
    std::vector<uint32_t> fields(block.GetHeader().GetFieldCount());
    std::iota(fields.begin(), fields.end(), 0u);
    const CMyUnkPtr<XJ::CSTRecordI> record = block.CreateRecordSet(fields)->GetRecord(index);
    if (!record) return "no record";
    std::string text;
    for (uint32_t field = 0; field < record->GetFieldCount(); ++field)
        text += (field == 0 ? "" : "; ") + Show(record->GetValue(field));
    return text;
}
