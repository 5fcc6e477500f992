import { translate } from "../../text/translate.ts";
import { withoutDirectionControls } from "../../app/values/withoutDirectionControls.ts";

/** Of every kind, and the letters that are drawn as one. */
const BLANKS = /[\s\u115F\u1160\u2800\u3164\uFFA0]+/g;

/** A file's name as it stands everywhere. What the file is stands at the end, which no row of blanks may push out of sight. */
export const shownFileName = (name: string): string => withoutDirectionControls(name).replace(BLANKS, " ").trim();

/** The same for a view, which has something to show and to press also where a name is nothing but blanks. */
export const fileTitle = (name: string): string => shownFileName(name) || translate("widgets.media.untitled");
