#include "framework/xml/xml_document.h"

#include <algorithm>
#include <memory>
#include <string>
#include <type_traits>
#include <unordered_map>
#include <utility>
#include <vector>

#include <xercesc/framework/MemBufInputSource.hpp>
#include <xercesc/parsers/SAX2XMLReaderImpl.hpp>
#include <xercesc/sax2/Attributes.hpp>
#include <xercesc/sax2/DefaultHandler.hpp>
#include <xercesc/util/BinInputStream.hpp>
#include <xercesc/util/OutOfMemoryException.hpp>
#include <xercesc/util/PlatformUtils.hpp>
#include <xercesc/util/XMLUni.hpp>

#include "framework/object/error.h"
#include "framework/text/number_text.h"
#include "framework/util/error_report.h"
#include "platform/file.h"

static_assert(std::is_same_v<XMLCh, char16_t>);

namespace {

/// Limits what a document takes by the size of its file. Entities that name each other make a short one
/// endless; xerces takes seven blocks of memory wherever one is used, but its own limit leaves out the
/// document type. When it gets no more, it forgets to give some back: that goes with the budget.
class Budget final : public xercesc::MemoryManager {
public:
    explicit Budget(size_t fileBytes)
        : left_((size_t{16} << 20) + kMaxPerByte * fileBytes), blocksLeft_(20'000 + 4 * fileBytes) {}
    ~Budget() override {
        for (const auto& [block, size] : blocks_)
            ::operator delete(block);
    }

    void Take(size_t bytes) {
        if (bytes > left_) throw xercesc::OutOfMemoryException();
        left_ -= bytes;
    }

    void* allocate(XMLSize_t size) override {
        if (blocksLeft_ == 0) throw xercesc::OutOfMemoryException();
        --blocksLeft_;
        Take(size);
        void* const block = ::operator new(size, std::nothrow);
        try {
            if (!block) throw std::bad_alloc();
            blocks_.emplace(block, size);
            return block;
        } catch (const std::bad_alloc&) {
            ::operator delete(block);
            wasRefused_ = true;
            throw;
        }
    }
    /// Refused memory, which xerces takes for a fault of the document.
    void ThrowIfRefused() const {
        if (wasRefused_) throw std::bad_alloc();
    }
    void deallocate(void* block) override {
        const auto found = blocks_.find(block);
        if (found == blocks_.end()) return;
        left_ += found->second;
        blocks_.erase(found);
        ::operator delete(block);
    }
    xercesc::MemoryManager* getExceptionMemoryManager() override {
        return xercesc::XMLPlatformUtils::fgMemoryManager;
    }

private:
    static constexpr size_t kMaxPerByte = 200;  ///< elements that begin and never end take the most

    size_t left_;        ///< in bytes
    size_t blocksLeft_;  ///< to take, given back or not
    bool wasRefused_ = false;
    std::unordered_map<void*, size_t> blocks_;
};

/// Builds the elements in the memory of the document, children side by side. Behind errors, xerces may start
/// a second root, end what it has not started and go on with text.
class TreeBuilder final : public xercesc::DefaultHandler {
public:
    TreeBuilder(std::u16string_view path, std::pmr::memory_resource& memory, Budget& budget)
        : path_(path), memory_(memory), budget_(budget) {}

    /// Closes what a file that ends too early has left open.
    const XmlElement* Finish() {
        while (!open_.empty())
            CloseElement();
        return closed_.empty() ? nullptr : Keep<XmlElement>(closed_).data();
    }

    void startElement(const XMLCh*, const XMLCh*, const XMLCh* name,
                      const xercesc::Attributes& attributes) override {
        if (open_.empty() && !closed_.empty()) throw xercesc::SAXException(u"two root elements");
        EndText();
        std::vector<XmlAttribute> kept(attributes.getLength());
        for (size_t i = 0; i < kept.size(); ++i)
            kept[i] = {KeepText(attributes.getQName(i)), KeepText(attributes.getValue(i))};
        open_.push_back({{.name = KeepText(name), .attributes = Keep<XmlAttribute>(kept)}, closed_.size()});
    }
    void endElement(const XMLCh*, const XMLCh*, const XMLCh*) override {
        if (!open_.empty()) CloseElement();
    }

    void characters(const XMLCh* text, XMLSize_t length) override {
        if (isCData_ || open_.empty()) return;
        budget_.Take(length * sizeof *text);
        text_.append(text, length);
    }
    void startCDATA() override {
        EndText();
        isCData_ = true;
    }
    void endCDATA() override { isCData_ = false; }
    void processingInstruction(const XMLCh*, const XMLCh*) override { EndText(); }

    /// Errors do not end the reading. The first one is the cause of most others.
    void fatalError(const xercesc::SAXParseException& error) override {
        if (std::exchange(hasErrors_, true)) return;
        const std::u16string line = Int64ToText(error.getLineNumber());
        ReportError(path_, u"In line " + line + u": " + error.getMessage());
    }

    xercesc::InputSource* resolveEntity(const XMLCh*, const XMLCh*) override {
        static constexpr XMLByte kNothing[1] = {};
        return new xercesc::MemBufInputSource(kNothing, 0, u"");
    }

private:
    struct OpenElement {
        XmlElement element;
        size_t firstChild;  ///< in closed_
    };

    void EndText() {
        if (text_.empty()) return;
        auto& text = open_.back().element.text;
        if (!text) text = KeepText(text_);
        text_.clear();
    }

    void CloseElement() {
        EndText();
        auto [element, firstChild] = open_.back();
        const auto children = Keep<XmlElement>(std::span(closed_).subspan(firstChild));
        element.firstChild = children.data();
        element.childCount = children.size();
        budget_.Take(sizeof element);
        closed_.resize(firstChild);
        closed_.push_back(element);
        open_.pop_back();
    }

    template <class Item>
    std::span<const Item> Keep(std::span<const Item> items) {
        budget_.Take(items.size_bytes());
        auto* kept = static_cast<Item*>(memory_.allocate(items.size_bytes(), alignof(Item)));
        std::ranges::uninitialized_copy(items, std::span(kept, items.size()));
        return {kept, items.size()};
    }
    std::u16string_view KeepText(std::u16string_view text) {
        const auto kept = Keep<char16_t>(text);
        return {kept.data(), kept.size()};
    }

    std::u16string_view path_;
    std::pmr::memory_resource& memory_;
    Budget& budget_;
    std::vector<OpenElement> open_;   ///< from the root inwards
    std::vector<XmlElement> closed_;  ///< whose parents are open
    std::u16string text_;             ///< directly in the innermost element, since the last element
    bool isCData_ = false;
    bool hasErrors_ = false;
};

/// Hands out a file line by line. Xerces decodes all that it gets at once, and reports bytes that are no text
/// where it stands itself.
class LineStream final : public xercesc::BinInputStream {
public:
    explicit LineStream(std::string_view file) : file_(file) {}

    XMLFilePos curPos() const override { return read_; }
    XMLSize_t readBytes(XMLByte* to, XMLSize_t most) override {
        // The first bytes tell how the others are to be read, perhaps in a declaration of several lines.
        const size_t end = file_.find('\n', read_ == 0 ? std::min(file_.find('>'), file_.size()) : read_);
        const size_t line = std::min(end, file_.size() - 1) + 1 - read_;
        const size_t length = file_.copy(reinterpret_cast<char*>(to), std::min(line, most), read_);
        read_ += length;
        return length;
    }
    const XMLCh* getContentType() const override { return nullptr; }

private:
    std::string_view file_;
    size_t read_ = 0;
};

class FileSource final : public xercesc::InputSource {
public:
    FileSource(std::string_view file, Budget& budget) : InputSource(u"", &budget), file_(file) {}
    xercesc::BinInputStream* makeStream() const override {
        return new (getMemoryManager()) LineStream(file_);
    }

private:
    std::string_view file_;
};

/// Xerces is never ended, as threads may still read documents while the process ends.
void StartXerces() {
    // When memory is refused in there, xerces ends the process or crashes later. So what it takes, with room
    // to spare, must be there before.
    constexpr size_t kBytes = 1 << 20;
    ::operator delete(::operator new(kBytes));
    try {
        xercesc::XMLPlatformUtils::Initialize();
    } catch (const xercesc::XMLException&) {
        ThrowXJException(kXJInvalidContent);
    }
}

std::string ReadFile(std::u16string_view path) {
    const CFile file(path, CFile::readOnly | CFile::denyWrite);
    std::string bytes(file.GetLength(), '\0');
    bytes.resize(file.ReadAt(0, bytes.data(), bytes.size()));
    return bytes;
}

const XmlElement* Parse(std::u16string_view path, const std::string& file, std::pmr::memory_resource& memory,
                        Budget& budget) {
    using xercesc::XMLUni;
    TreeBuilder builder(path, memory, budget);
    xercesc::SAX2XMLReaderImpl reader(&budget);
    reader.setFeature(XMLUni::fgSAX2CoreNameSpaces, false);
    reader.setFeature(XMLUni::fgSAX2CoreValidation, false);
    reader.setFeature(XMLUni::fgXercesSchema, false);
    reader.setFeature(XMLUni::fgXercesLoadExternalDTD, false);
    reader.setFeature(XMLUni::fgXercesContinueAfterFatalError, true);
    XMLSize_t leastBytes = 1;  // that are left before the next line is read
    reader.setProperty(XMLUni::fgXercesLowWaterMark, &leastBytes);
    reader.setContentHandler(&builder);
    reader.setLexicalHandler(&builder);
    reader.setErrorHandler(&builder);
    reader.setEntityResolver(&builder);
    reader.parse(FileSource(file, budget));
    return builder.Finish();
}

}  // namespace

const XmlElement* XmlElement::FindChild(std::u16string_view childName) const {
    const auto children = Children();
    const auto child = std::ranges::find(children, childName, &XmlElement::name);
    return child == children.end() ? nullptr : &*child;
}

std::optional<std::u16string_view> XmlElement::FindAttribute(std::u16string_view attributeName) const {
    const auto attribute = std::ranges::find(attributes, attributeName, &XmlAttribute::name);
    return attribute == attributes.end() ? std::nullopt : std::optional(attribute->value);
}

XmlDocument::XmlDocument(std::u16string_view path) {
    [[maybe_unused]] static const bool hasStarted = (StartXerces(), true);
    const std::string file = ReadFile(path);
    Budget budget(file.size());
    try {
        root_ = Parse(path, file, memory_, budget);
        budget.ThrowIfRefused();
    } catch (const std::exception&) {
        budget.ThrowIfRefused();
        throw;
    } catch (...) {
        budget.ThrowIfRefused();
        // The exceptions of xerces have no base class.
        ThrowXJException(kXJInvalidContent, path);
    }
}
