// What the files of one export are called, and how they name each other. All names here are in UTF-8: those
// of the document and its file become so as they come in. Only the path of the folder stays as the host has
// it.
#pragma once

#include "TOOLPROJ/HTML/Markup/Element.h"
#include "TOOLPROJ/HTML/Options/Options.h"
#include "TOOLPROJ/kits/exportfilter/Support/FilterFile.h"

// What may stand in the name of a file or an anchor.
std::string SanitizePageName(std::string name, int32_t pageNumber, bool convertPageNames);

class Site {
public:
    struct Page {
        std::string name;     // as the document has it
        std::string fileName; // without the extension; no other file of the site has it
        int32_t position;     // among the pages that are exported, from 1; 0 when it isn't
    };

    Site(const PathParts& mainFile, const HtmlExportSettings& settings, bool hasFolder);

    bool HasFrameset() const { return separatePages && settings.options.bGenerateMainFile; }
    std::string PathOf(const std::string& name) const { return main.folder + name + main.extension; }
    std::string UrlOf(const std::string& name) const;

    struct Link {
        std::string url, target;
    };

    // Of a link as the document holds it; the name of a page, or "Page 2", leads to that page. Nothing
    // for one that leads nowhere.
    std::optional<Link> FindLink(const std::string& linkText) const;

    struct Resource {
        std::string path, url;
    };

    // A name that no file has yet. Nothing, with an error pushed, when the folder for it can't be made.
    std::optional<Resource> MakeImageFileName(const char* extension);

    const PathParts main;
    const HtmlExportSettings& settings;
    const bool separatePages;
    std::vector<Page> pages;

private:
    int32_t FindPageName(const std::string& text) const; // from 1, 0 for none

    const bool hasFolder;
    bool isResourceFolderMade = false;
};

// True too when it is there already.
bool MakeFolder(const std::string& path);
