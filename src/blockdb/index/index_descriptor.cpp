/*
 * Reads an XML descriptor into the paths of index files and a list of formulas, each with the GUID
 * of the index that answers it. Load walks the two sections, either of which may be absent, while
 * an element inside them must be complete.
 */
#include "blockdb/index/index_descriptor.h"

#include "framework/object/error.h"
#include "framework/paths/path_functions.h"
#include "framework/xml/xml_document.h"

namespace {

// A missing child or attribute fails here and thereby ends the whole load.
template <class Found>
auto Required(const Found& found) {
    RequireValid(found);
    return *found;
}

/// A relative path counts from the folder of the descriptor.
std::u16string ReadIndex(const XmlElement& index, std::u16string_view folder) {
    std::u16string path = NormalizeSlashes(Required(index.FindAttribute(u"path")));
    // Nothing is put between folder and path, so the folder has to end with its separator.
    return GetPathRoot(path).empty() ? std::u16string(folder).append(path) : path;
}

CKTSQDesc ReadQuery(const XmlElement& query) {
    const auto formula = Required(Required(query.FindChild(u"FORMULA")).FindAttribute(u"VALUE"));
    const auto index = Required(Required(query.FindChild(u"INDEX")).FindAttribute(u"GUID"));
    return {std::u16string(formula), Required(ParseGuid(index))};
}

}  // namespace

CIDIDesc CIDIDesc::Load(std::u16string_view path) {
    CIDIDesc descriptor;
    const XmlDocument document(path);
    const XmlElement* root = document.GetRoot();
    // XML with another root counts as a descriptor that lists nothing, not as an error.
    if (!root || root->name != u"TGXINDEXDESCRIPTORFILE") return descriptor;
    if (const XmlElement* indexes = root->FindChild(u"ATTRIBUTEINDEXES"))
        for (const XmlElement& index : indexes->Children())
            if (index.name == u"ATTRIBUTEINDEX")
                descriptor.indexPaths.push_back(ReadIndex(index, GetFolder(path)));
    if (const XmlElement* queries = root->FindChild(u"QUERIES"))
        for (const XmlElement& query : queries->Children())
            if (query.name == u"QUERY") descriptor.storedQueries.push_back(ReadQuery(query));
    return descriptor;
}
