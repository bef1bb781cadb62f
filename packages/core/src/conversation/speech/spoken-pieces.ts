/** The longest text that the site can read aloud at once, in code points. */
export const TTS_MAX_LENGTH = 1000;

const SENTENCE_ENDS = new Set('。！？；!?;…\n');
const SOFT_BREAKS = new Set('，、, \t\u3000');

/** Splits a text into pieces that are each read aloud as one audio clip. */
export function spokenPiecesOf(text: string, most = TTS_MAX_LENGTH): string[] {
  const rest = Array.from(text);
  const pieces: string[] = [];
  while (rest.length > 0) {
    const cut = rest.length <= most ? rest.length : cutOf(rest, most);
    const piece = rest.splice(0, cut).join('').trim();
    if (piece) pieces.push(piece);
  }
  return pieces;
}

/** The end of the first piece: after the last complete sentence that fits, else after the last comma or space. */
export function cutOf(characters: readonly string[], most: number): number {
  let softCut: number | undefined;
  for (let cut = most; cut > 0; cut--) {
    const last = characters[cut - 1]!;
    // A full stop inside a number or an address has no space after it.
    if (SENTENCE_ENDS.has(last) || (last === '.' && /\s/.test(characters[cut] ?? ''))) return cut;
    if (SOFT_BREAKS.has(last)) softCut ??= cut;
  }
  return softCut ?? most;
}
