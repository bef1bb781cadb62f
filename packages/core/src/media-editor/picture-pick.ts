/**
 * A picture that a person picked for a list: the file itself, or one that is still on its way, such as a stored picture
 * that is read or the SVG of a PDF.
 */
export type PicturePick = File | Promise<File>;

/** Rejects a pick that the site refused, with the site's sentence for the person. */
export class PickRefusal extends Error {
  override readonly name = 'PickRefusal';
  readonly words: string;

  constructor(words: string) {
    super(words);
    this.words = words;
  }
}

/** How many more pictures a list takes. */
export const pictureRoom = (maxImages: number, count: number) => Math.max(0, maxImages - count);
