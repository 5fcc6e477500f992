const copies = new WeakMap<Blob, Promise<File>>();

/** A phone takes a picked file back after a while, and a file on a disk can go. One that can't be read stays as it is. */
export function readIntoMemory(picked: File): Promise<File> {
  const copy = picked.arrayBuffer().then(
    (bytes) => new File([bytes], picked.name, { type: picked.type, lastModified: picked.lastModified }),
    () => picked,
  );
  copies.set(picked, copy);
  return copy;
}

/** What was sent while it was still being read. */
export const readableCopy = async (blob: Blob): Promise<Blob> => (await copies.get(blob)) ?? blob;
