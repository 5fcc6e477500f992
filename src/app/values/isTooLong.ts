/**
 * Whether a text is longer than what it is for can hold. No box cuts what is written or pasted into it: a `TooLongNote`
 * says so, and the button that would send it waits.
 */
export const isTooLong = (text: string, max: number): boolean => text.trim().length > max;
