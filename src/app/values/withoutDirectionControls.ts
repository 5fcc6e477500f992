const DIRECTION_CONTROLS = /[\u202A-\u202E\u2066-\u2069]/g;

/**
 * They turn around what comes after them: the sentence that a name stands in, a command, and the end of a program's name,
 * which then looks like a picture's. Arabic and Hebrew need none.
 */
export const withoutDirectionControls = (text: string): string => text.replace(DIRECTION_CONTROLS, "");
