/*
 * Lists the fields of a table under the names, numbers and comparison kinds by which a query text
 * can refer to them.
 */
#include "values/queries/query_fields.h"

#include "values/records/common_database.h"

QueryKind GetQueryKind(const CDFieldType& type) {
    if (type.IsNumber()) return QueryKind::number;
    if (type.type == CDFieldType::String) return QueryKind::text;
    return type.type == CDFieldType::Date ? QueryKind::date : QueryKind::other;
}

std::vector<SQueryField> GetQueryFields(const CCommonDatabaseI& table, std::u16string_view prefix) {
    std::vector<SQueryField> fields;
    // A field without info is skipped, so positions in the result can differ from field indexes.
    for (uint32_t i = 0; i < table.GetFieldCount(); ++i)
        if (const std::optional<CAttField> field = table.GetFieldInfo(i))
            fields.push_back({std::u16string(prefix).append(field->name.View()), field->number,
                              GetQueryKind(field->type)});
    return fields;
}
