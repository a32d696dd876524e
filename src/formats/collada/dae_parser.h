// From the text of a COLLADA document to its records. Elements that are not known are looked into, not skipped.
#pragma once

#include "formats/collada/dae_document.h"
#include "io/xml/xml_scanner.h"

namespace tsrn {

/// What is there of a document that ends early is kept, apart from a group of primitives that is cut.
DaeDocument ParseDaeDocument(TTsrnBase& state, std::string_view text);

// Each reads the element whose start tag was read last, and adds it to the document.

void ReadImage(XmlScanner& xml, const XmlTag& element, DaeDocument& document);
void ReadMaterial(XmlScanner& xml, const XmlTag& element, DaeDocument& document);
void ReadEffect(XmlScanner& xml, const XmlTag& element, DaeDocument& document);
void ReadGeometry(XmlScanner& xml, const XmlTag& element, DaeDocument& document);
void ReadLibraryNode(XmlScanner& xml, const XmlTag& element, DaeDocument& document);
void ReadVisualScene(XmlScanner& xml, const XmlTag& element, DaeDocument& document);

/// An attribute that gives or names an id, as records hold it.
std::string DaeId(const XmlTag& tag, std::string_view attribute = "id");

/// The first word of an element's text.
std::string ReadDaeWord(XmlScanner& xml, const XmlTag& element);

}  // namespace tsrn
