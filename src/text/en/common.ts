/**
 * Holds English texts shared across the app, including the separator for joinNames() and the
 * message for required fields left empty.
 */
export const common = {
  fillThisField: "Please fill out this field.",
  tryAgain: "Try again",
  listSeparator: ", ",
  savedMeanwhile: {
    photoNotice: "This photo was changed elsewhere after you picked yours. It is now:",
    takePhoto: "Use this photo",
    notice: "This text was changed elsewhere after you began writing. It now reads:",
    empty: "Nothing: it was cleared.",
    take: "Use this text",
    keep: "Keep mine",
  },
};
