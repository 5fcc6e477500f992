/** Whether a text has the shape of an e-mail address. Only an e-mail can tell whether it's somebody's. */
export const isEmailAddress = (text: string): boolean => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text.trim());

export const PASSWORD_MIN_LENGTH = 8;
