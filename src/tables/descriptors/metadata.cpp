/*
 * Copies the descriptive texts of a dataset into their members by name and gives either the whole
 * set or nothing, as one malformed tag discards what was read before it.
 */
#include "tables/descriptors/metadata.h"

#include "framework/object/error.h"

std::optional<CRoutingMetaData> LoadMetaData(const CDescriptorReader& reader) {
    // Each row ties the name of a tag to its member. Names must match exactly, and a tag with any
    // other name is passed over.
    static constexpr std::pair<std::u16string_view, std::u16string CRoutingMetaData::*> kTags[] = {
        {u"Vendor", &CRoutingMetaData::vendor},
        {u"ProductName", &CRoutingMetaData::productName},
        {u"ProductVersion", &CRoutingMetaData::productVersion},
        {u"Geography", &CRoutingMetaData::geography},
        {u"Description", &CRoutingMetaData::description},
        {u"Time", &CRoutingMetaData::time}};
    CRoutingMetaData data;
    const bool isRead = TryRun([&] {
        const XmlElement& part = reader.FindPart(u"meta:MetaData");
        for (const XmlElement& tag : part.Children()) {
            reader.Require(tag.name == u"meta:MetaTag", part.name);
            const std::u16string_view name = reader.GetAttribute(tag, u"name");
            const std::optional<std::u16string_view> value = tag.FindAttribute(u"value");
            reader.Require(value.has_value(), tag.name);
            // Of several tags with one name, the last one stays, as each overwrites the text
            // before.
            for (const auto& [known, text] : kTags)
                if (name == known) data.*text = *value;
        }
    });
    return isRead ? std::optional(std::move(data)) : std::nullopt;
}
