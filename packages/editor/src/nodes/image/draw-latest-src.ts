/** Returns the address from which a picture is loaded, for the address that is stored in the body. */
export type PictureSource = (src: string) => string | Promise<string>;

const lastAsked = new WeakMap<HTMLImageElement, string>();

/** Calls the source once for each new `src`, and only uses the result for the latest one. */
export function drawLatestSrc(img: HTMLImageElement, source: PictureSource, src: string): void {
  if (lastAsked.get(img) === src) return;
  lastAsked.set(img, src);

  const address = source(src);
  if (typeof address === 'string') {
    img.src = address;
    return;
  }
  address.then(
    (late) => {
      if (lastAsked.get(img) === src) img.src = late;
    },
    (error: unknown) => {
      console.warn('[editor] the picture could not be drawn:', error);
      if (lastAsked.get(img) === src) lastAsked.delete(img);
    },
  );
}
