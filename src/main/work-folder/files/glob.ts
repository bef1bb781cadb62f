/** Whether a path, relative to where a listing or a search starts and written with "/", passes. */
export type MatchesGlob = (relativePath: string) => boolean;

/**
 * `*` is any characters within one part of the path and `?` is one. Two stars are any characters, and followed by "/"
 * any number of whole parts. Everything else stands for itself. A pattern without a "/" is matched against the last
 * part alone, and the empty pattern passes everything.
 *
 * This is no regular expression on purpose: one made of `*a*a*a*a*a*a*a*b` backtracks for seconds on a single name,
 * and the main process would stand still. Here the cost is at most the pattern's length times the path's.
 */
export function compileGlob(pattern: string): MatchesGlob {
  if (pattern === '') return () => true;
  const tokens = pattern.match(/\*\*\/|\*\*|./gsu) ?? [];
  const hasSlash = pattern.includes('/');

  return (relativePath) => {
    const characters = Array.from(
      hasSlash ? relativePath : relativePath.slice(relativePath.lastIndexOf('/') + 1),
    );
    let ends = [0];
    for (const token of tokens) {
      ends = endsAfter(token, ends, characters);
      if (ends.length === 0) return false;
    }
    return ends.at(-1) === characters.length;
  };
}

/** Given the positions at which the pattern so far can end, returns those at which it can with one more token. */
function endsAfter(token: string, ends: readonly number[], characters: readonly string[]): number[] {
  if (!token.startsWith('*')) {
    const takes = (character?: string) =>
      token === '?' ? character !== undefined && character !== '/' : character === token;
    return ends.filter((at) => takes(characters[at])).map((at) => at + 1);
  }
  const reached: number[] = [];
  let next = 0;
  for (let at = ends[0]!; at <= characters.length; at++) {
    const afterSlash = characters[at - 1] === '/';
    const takesNothing = ends[next] === at;
    if (takesNothing) next++;
    const takesMore =
      token === '**' || (token === '**/' ? afterSlash : !afterSlash && reached.at(-1) === at - 1);
    if (takesNothing || takesMore) reached.push(at);
  }
  return reached;
}
