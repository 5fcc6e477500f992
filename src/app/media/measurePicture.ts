export interface PictureSize {
  w: number;
  h: number;
}

/** An image that stands nowhere in the page reads its size from the file's head, and unfolds nothing. */
export function measurePicture(url: string): Promise<PictureSize> {
  const image = new Image();
  return new Promise((resolve, reject) => {
    image.addEventListener("load", () => resolve({ w: image.naturalWidth, h: image.naturalHeight }));
    image.addEventListener("error", reject);
    image.src = url;
  });
}
