/*
 * Turns a generated street network into files a test can open: the constructor writes the table
 * and its index to a temporary folder, and OpenBlocks opens the table by its path there.
 * ShowColumn makes one text of a column.
 */
#include "tables/town.h"

#include <sstream>

#include "blockdb/storage/database/open_streets.h"
#include "blockdb/storage/writer/spatial_writer.h"
#include "platform/utf8.h"
#include "values/types/conversion.h"

Town::Town(writer::Network streets) : network(std::move(streets)), shapes(writer::StreetShapes(network)) {
    const writer::Table table = writer::MakeStreetTable(network, kPerBlock);
    folder_.Write("streets.tgx", writer::WriteTable(table));
    // The extents are grouped by the record counts of the table just made, so index and table
    // agree on the blocks.
    const writer::SpatialFile extents{
        .indexes = {{writer::FieldId(0), writer::BlockExtents(shapes, table.recordCounts)}}};
    folder_.Write("streets.tgi", writer::WriteSpatialFile(extents));
}

CMyUnkPtr<CKTBlockSetI> Town::OpenBlocks() const {
    return OpenStreets(folder_.Path("streets.tgx"));
}

std::string ShowColumn(CCommonDatabaseI& table, uint32_t block, uint32_t field) {
    std::ostringstream shown;
    // A block that cannot be had gives an empty text.
    const auto records = table.GetBlock(block, {&field, 1});
    for (uint32_t i = 0; records && i < records->GetRecordCount(); ++i) {
        const auto record = records->GetRecord(i);
        const CRDataType* value = record ? record->GetValue(0) : nullptr;
        shown << (i > 0 ? " " : "");
        if (!value)
            shown << "-";
        else if (value->IsNull())
            shown << "null";
        else
            shown << platform::ToUtf8(ValueToText(*value).value_or(u"?"));
    }
    return shown.str();
}
