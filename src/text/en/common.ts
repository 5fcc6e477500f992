export const common = {
  fillThisField: "Please fill out this field.",
  tryAgain: "Try again",
  listSeparator: ", ",
};
