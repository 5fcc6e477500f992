/**
 * Turns the events of a `FileReader` into a promise for the blob's data URL, rejecting when
 * reading fails.
 */
export function readAsDataUrl(blob: Blob): Promise<string> {
  return new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.addEventListener("load", () => resolve(String(reader.result)));
    reader.addEventListener("error", () => reject(reader.error ?? new Error("Couldn't read the file")));
    reader.readAsDataURL(blob);
  });
}
