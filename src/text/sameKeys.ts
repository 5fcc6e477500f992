/** The shape of a group of texts: the English keys, each with any text. A key that is missing or misspelt fails the type check. */
export type SameKeys<Texts> = {
  [Key in keyof Texts]: Texts[Key] extends string ? string : SameKeys<Texts[Key]>;
};
