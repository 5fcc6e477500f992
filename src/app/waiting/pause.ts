/**
 * Wraps `setTimeout` in a promise that callers can't cut short.
 */
export async function pause(milliseconds: number): Promise<void> {
  await new Promise<void>((resolve) => {
    setTimeout(resolve, milliseconds);
  });
}
