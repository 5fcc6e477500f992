/**
 * Gives each event of one client its transaction ID: "m", the time, a dot, six digits of the client's own, a counter.
 * Other parts of the app recognise own messages, and read their time, by this form.
 */
export function transactionIds(): () => string {
  const clientDigits = 100_000 + Math.floor(Math.random() * 900_000);
  let count = 0;
  let time = 0;
  return () => {
    // A clock that is set back must not put what is written next in front of what was written before.
    time = Math.max(time, Date.now());
    return `m${time}.${clientDigits}${count++}`;
  };
}
