// The frameset, the index bar at its left and the navigation bar at its top.
//
// The frames send each other the number of a page: browsers let no page that comes from a disk call into
// another one, but messages pass. The navigation bar opens the page, and tells the index bar.
//
// Today's browsers have the collection "all" but let it count as false, so the scripts compare it with
// undefined.
#include "TOOLPROJ/HTML/Document/Document.h"
#include "TOOLPROJ/HTML/Markup/Encoding.h"

#include <algorithm>

namespace {
constexpr int kIndentInHead = 6;

constexpr char kFrameset[] = R"(
   <frameset cols="140,*" border=0>
      <frame name="frmIndex" src="%s" frameborder="0" marginwidth="0" marginheight="0" scrolling="auto">
      <frameset rows="47,*" border=0>
         <frame name="frmNavig" src="%s" frameborder="0" marginwidth="0" marginheight="0" scrolling="no">
         <frame name="frmPages" src="%s" frameborder="0" marginwidth="0" marginheight="0" scrolling="yes">
      </frameset>
      <noframes>
         <body>
            <p>Your html browser does not support frames.</p>
         </body>
      </noframes>
   </frameset>)";

constexpr char kBarPrologue[] = R"(<!DOCTYPE html PUBLIC "-//W3C//DTD HTML 4.01 Transitional//EN"
  "http://www.w3.org/TR/REC-html40/loose.dtd">

<html>
   <head>
      <meta http-equiv="Content-Type" content="text/html; charset=UTF-8">
      <meta http-equiv="Content-Style-Type" content="text/css">
      <meta http-equiv="Content-Script-Type" content="text/javascript">
      <meta name="generator" content="Orvane 7.0.1">
      %s)";

constexpr char kIndexScript[] = R"(

         function ChangeCurrent( idxPage )
         {
            if( window.top.frames.length > 0 )
               window.top.frames.frmNavig.postMessage( idxPage, "*" );
         }

         function BoldActive( idxPage )
         {
            if( document.all !== undefined )
            {
               var aLinks = document.all.tags ? document.all.tags( "A" ) : document.getElementsByTagName( "A" );
               for( var i = 0; i < aLinks.length; i++ )
               {
                  aLinks[i].className = i + 1 == idxPage ? "ZvListLinkA" : "ZvListLinkP";
                  aLinks[i].style.fontWeight = i + 1 == idxPage ? "bold" : "normal";
               }
            }
            else if( document.layers )
               document.layers.oPointer.top = 33 + idxPage * 26;
         }

         window.onmessage = function( oMessage )
         {
            BoldActive( oMessage.data );
         }
)";

constexpr char kIndexBodyBegin[] = R"-(
   </head>
   <body class="ZvIndex" onload="BoldActive(1)">)-";

constexpr char kIndexLine[] = R"(
      <div class="ZvListItem"><a class="ZvListLinkP" title="%s" href="Javascript:ChangeCurrent(%d);">%s</a></div>)";

constexpr char kIndexEnding[] = R"(
      <layer id=oPointer top="60" left="5" width="7">
         <script type="text/JavaScript">
            if( document.layers )
            {
                document.write( "<span>&#187;<\/span>" );
            }
         </script>
      </layer>
   </body>

</html>
)";

constexpr char kNavigationScript[] = R"(

         var iCurrPage = 1;
         var aPageList = new Array();%s

         function WriteLayer( strLayer, strText )
         {
            var oDocument = document.layers[strLayer].document;
            oDocument.open();
            oDocument.write( strText );
            oDocument.close();
         }

         function ChangePageClass( strItemId, strClassName )
         {
            if( document.all !== undefined )
               document.all[strItemId].className = strClassName;
            else if( document.layers && strItemId == "oPrevPage" )
               WriteLayer( strItemId + "Lay", '<a id=oPrevPage class="' + strClassName +
                  '" title="previous" href="Javascript:GoToPrevPage();">&nbsp;previous<\/a>' );
            else if( document.layers )
               WriteLayer( strItemId + "Lay", '<a id=oNextPage class="' + strClassName +
                  '" title="next" href="Javascript:GoToNextPage();">next&nbsp;<\/a>' );
         }

         function SetPageNumber()
         {
            if( document.all !== undefined )
               document.all.oPageNr.innerText = iCurrPage;
            else if( document.layers )
               WriteLayer( "oPageLay", '<span class="ZvPageNr">' + iCurrPage + '<\/span>' );
         }

         function SetLinks()
         {
            ChangePageClass( "oPrevPage", iCurrPage > 1 ? "ZvNextAct" : "ZvNextPas" );
            ChangePageClass( "oNextPage", iCurrPage < aPageList.length ? "ZvNextAct" : "ZvNextPas" );
            SetPageNumber();
            if( window.top.frames.length > 0 )
               window.top.frames.frmIndex.postMessage( iCurrPage, "*" );
         }

         function GoToSomePage( idxPage )
         {
            iCurrPage = idxPage;
            if( window.top.frames.length > 0 )
               window.top.frames.frmPages.location = aPageList[idxPage - 1];
            SetLinks();
         }

         window.onmessage = function( oMessage )
         {
            if( aPageList[oMessage.data - 1] )
               GoToSomePage( oMessage.data );
         }

         function GoToPrevPage()
         {
            if( iCurrPage > 1 )
               GoToSomePage( iCurrPage - 1 );
         }

         function GoToNextPage()
         {
            if( iCurrPage < aPageList.length )
               GoToSomePage( iCurrPage + 1 );
         }
)";

constexpr char kNavigationLine[] = "\n         aPageList[%d] = \"%s\"";

constexpr char kNavigationBody[] = R"(
   </head>
   <body class="ZvNavig">
      <table summary="Navigation bar" width="100%" cellpadding="0" cellspacing="0">
         <tr valign="middle">
            <td width="44%" ALIGN="left" nowrap="nowrap">
               <layer id=oPrevPageLay top="10" left="10" width="100">
                  <a id=oPrevPage class="ZvNextPas" title="previous" href="Javascript:GoToPrevPage();">&nbsp;previous</a>
               </layer>
            </td>
            <td width="10%" align="center" nowrap="nowrap">
               <layer id=oPageLay top="10" left="130" width="15">
                  <span id=oPageNr class="ZvPageNr">1</span>
               </layer>
            </td>
            <td width="44%" align="right" nowrap="nowrap">
               <layer id=oNextPageLay top="10" left="180" width="100">
                  <a id=oNextPage class="ZvNextAct" title="next" href="Javascript:GoToNextPage();">next&nbsp;</a>
               </layer>
            </td>
         </tr>
      </table>
   </body>

</html>
)";
} // namespace

void CHtmlDocument::WriteFrameset() {
    const auto first = std::ranges::find(site.pages, 1, &Site::Page::position);
    mainWriter.WriteFixedText(
        Fill(kFrameset, {site.UrlOf(site.main.name + "_i"), site.UrlOf(site.main.name + "_n"),
                         first == site.pages.end() ? "Page__1.htm" : site.UrlOf(first->fileName)}));
}

bool CHtmlDocument::WriteIndexBarFile() const {
    return WriteFile(site.main.name + "_i", [&](FilterFile& file) {
        HtmlWriter writer = WriterFor(file, kIndentInHead);
        writer.WriteFixedText(Fill(kBarPrologue, {"<title>Index bar</title>"}));
        WriteStyles(writer, kIndexBarDocument);
        writer.WriteScript(kIndexScript);
        writer.WriteFixedText(kIndexBodyBegin);
        for (const Site::Page& page : site.pages) {
            if (!page.position) continue;
            const std::string position = std::to_string(page.position);
            const std::string name = page.name.empty() ? "Page " + position : EscapeMarkup(page.name);
            writer.WriteFixedText(Fill(kIndexLine, {name, position, name}));
        }
        writer.WriteFixedText(kIndexEnding);
    });
}

bool CHtmlDocument::WriteNavigationBarFile() const {
    std::string list;
    for (const Site::Page& page : site.pages)
        if (page.position)
            list += Fill(kNavigationLine, {std::to_string(page.position - 1), site.UrlOf(page.fileName)});
    return WriteFile(site.main.name + "_n", [&](FilterFile& file) {
        HtmlWriter writer = WriterFor(file, kIndentInHead);
        writer.WriteFixedText(Fill(kBarPrologue, {"<title>Navigation bar</title>"}));
        WriteStyles(writer, kNavigationBarDocument);
        writer.WriteScript(Fill(kNavigationScript, {list}));
        writer.WriteFixedText(kNavigationBody);
    });
}
