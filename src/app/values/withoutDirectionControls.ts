const DIRECTION_CONTROLS = /[\u202A-\u202E\u2066-\u2069]/g;

/** They turn around what comes after them: a name its sentence, and a command itself. Arabic and Hebrew need none. */
export const withoutDirectionControls = (text: string): string => text.replace(DIRECTION_CONTROLS, "");
