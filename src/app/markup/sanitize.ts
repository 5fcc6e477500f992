import { decodeHTMLStrict } from "entities";
import sanitizeHtml, { type Attributes, type IOptions, type Tag } from "sanitize-html";
import { mxcToAuthenticatedUrl, PREVIEW_SIZE } from "../media/mxcToAuthenticatedUrl.ts";
import { HOMESERVER_BASE_URL } from "../session/homeserver.ts";
import { relinkBareUrls } from "./relinkBareUrls.ts";
import { showRealHosts } from "./showRealHosts.ts";

/** The only way in which anybody's text becomes markup. `sourceText` is what the HTML was made from. */
export function sanitizeMessageHtml(html: string, sourceText?: string): string {
  return showRealHosts(relinkBareUrls(sanitizeHtml(withWholeEntities(html), MESSAGE_SANITIZE_OPTIONS), sourceText));
}

/** For HTML that goes to other people: pictures keep their mxc address, since this homeserver's is of no use to them. */
export function sanitizeOutgoingHtml(html: string, sourceText?: string): string {
  return relinkBareUrls(sanitizeHtml(withWholeEntities(html), OUTGOING_SANITIZE_OPTIONS), sourceText);
}

/** Browsers take the beginning of a word for an entity too, and read `&notify;` as "¬ify;", `?a&copy=1` as "?a©=1". */
function withWholeEntities(html: string): string {
  return html.replace(/&(?!#)(?:[a-z\d]+;)?/gi, (entity) =>
    decodeHTMLStrict(entity) === entity ? entity.replace("&", "&amp;") : entity,
  );
}

/** Any other class could be one of the app's own, and dress a message up as a dialog. */
const LANGUAGE_CLASS = [/^language-[\w+#.-]+$/];

/** Marks a picture that stands among the words. */
const CUSTOM_EMOJI = "data-mx-emoticon";

/** Browsers take very long to lay out what is nested deeper. The text inside stays. */
const MAX_NESTING = 24;

/** Any other address, such as that of a neighbouring file, would lead into the app. */
const LEADS_ELSEWHERE = /^\s*(?:(?:https?:)?\/\/|mailto:)/i;

function optionsWith(pictureSource: (mxc: string) => string | null | undefined): IOptions {
  return {
    allowedTags: [
      ..."h1 h2 h3 h4 h5 h6 p br hr ul ol li pre blockquote table thead tbody tr th td".split(" "),
      ..."div details summary caption".split(" "),
      ..."strong em b i u s strike del sup sub code a img input span".split(" "),
    ],
    allowedAttributes: {
      a: ["href", "target", "rel"],
      ol: ["start"],
      img: ["src", "alt", "width", "height", CUSTOM_EMOJI],
      input: ["type", "checked", "disabled"],
    },
    allowedClasses: { code: LANGUAGE_CLASS, pre: LANGUAGE_CLASS, li: LANGUAGE_CLASS },
    allowedSchemes: ["http", "https", "mailto"],
    allowedSchemesByTag: { img: ["http", "https", "mxc"] },
    nestingLimit: MAX_NESTING,
    parseStyleAttributes: false,
    transformTags: {
      a: (tagName, { href = "", ...attribs }) => ({
        tagName,
        attribs: {
          ...(LEADS_ELSEWHERE.test(href) && { href }),
          ...attribs,
          target: "_blank",
          rel: "noopener noreferrer",
        },
      }),
      input: (tagName, attribs) => ({
        tagName,
        attribs: { type: "checkbox", disabled: "", ...("checked" in attribs && { checked: "" }) },
      }),
      img: (_, attribs) => picture(attribs, attribs.src?.startsWith("mxc://") ? pictureSource(attribs.src) : undefined),
    },
  };
}

/** A picture from anywhere but the homeserver would tell its owner who reads the message, and when. */
function picture({ alt = "", width, height, [CUSTOM_EMOJI]: emoji }: Attributes, src: string | null | undefined): Tag {
  if (!src) return { tagName: "span", attribs: {}, text: alt };
  const size: Attributes =
    emoji === undefined ? { ...(width && { width }), ...(height && { height }) } : { [CUSTOM_EMOJI]: "" };
  return { tagName: "img", attribs: { src, alt, ...size } };
}

/** Only the server's smaller copy of a picture: the file itself may be one that no page can draw. */
const MESSAGE_SANITIZE_OPTIONS = optionsWith((mxc) =>
  mxcToAuthenticatedUrl(mxc, HOMESERVER_BASE_URL, PREVIEW_SIZE.width, PREVIEW_SIZE.height),
);
const OUTGOING_SANITIZE_OPTIONS = optionsWith((mxc) => mxc);
