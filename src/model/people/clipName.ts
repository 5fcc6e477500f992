import { clipText } from "../../app/values/cutText.ts";

const NAME_MAX_CHARS = 200;

/** For names within a sentence. Anybody can give themselves or a group one that takes the browser seconds to lay out. */
export const clipName = (name: string): string => clipText(name, NAME_MAX_CHARS);
