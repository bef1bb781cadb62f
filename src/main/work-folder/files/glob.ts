/**
 * Whether a path matches. It must be relative to the folder in which a listing or a search starts, and written with
 * "/".
 */
export type MatchesGlob = (relativePath: string) => boolean;

/**
 * `*` matches any characters within one part of the path, and `?` one character. Two stars match any characters, and if
 * they are followed by "/", any number of whole parts. Everything else matches only itself. A pattern without "/" is
 * only compared with the last part of the path, and the empty pattern matches everything.
 *
 * This does not use a regular expression, because one for `*a*a*a*a*a*a*a*b` backtracks for seconds on a single name,
 * and would block the main process. Here, the cost is at most the pattern's length times the path's.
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

/**
 * Takes the positions at which the pattern so far can end, and returns those at which it can end with one more token.
 */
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
