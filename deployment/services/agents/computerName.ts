const LONGEST = 40;
const FEW_WORDS = /^[\p{L}\d._'’-]+( [\p{L}\d._'’-]+){0,2}( \(\d+\))?$/u;

/**
 * What an agent's computer calls itself, if it reads like a computer's name, or nothing. Anybody can ask to run an agent,
 * and a sentence would reach its owner as if the app said it: which number to tap, for instance.
 */
export function computerName(typed: string): string {
  const name = typed.trim();
  return name.length <= LONGEST && FEW_WORDS.test(name) ? name : "";
}
