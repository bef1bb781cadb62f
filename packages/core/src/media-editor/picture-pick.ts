/**
 * A picture that was picked for a list. It is a promise if the file must be loaded first, as for a stored picture or
 * the SVG of a PDF.
 */
export type PicturePick = File | Promise<File>;

/** The site refused a picked file. `words` is the message for the person. */
export class PickRefusal extends Error {
  override readonly name = 'PickRefusal';
  readonly words: string;

  constructor(words: string) {
    super(words);
    this.words = words;
  }
}

/** How many more pictures can be added to a list. */
export const pictureRoom = (maxImages: number, count: number) => Math.max(0, maxImages - count);
