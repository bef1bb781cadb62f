/**
 * What a line of a diff is. Inside a hunk only its first character decides: a removed `-- note` reads `--- note`, which
 * looks like the line that names the old file.
 */
export type DiffLineKind = 'added' | 'removed' | 'hunk' | 'plain';

export function diffLineKinds(lines: readonly string[]): DiffLineKind[] {
  // The diff of a file that git does not track yet has no head: all its lines are added ones.
  let inHunk = lines[0]?.startsWith('+') ?? false;
  return lines.map((line) => {
    if (line.startsWith('diff --git ')) inHunk = false;
    if (line.startsWith('@@')) inHunk = true;
    return inHunk ? (KIND_OF_SIGN[line.charAt(0)] ?? 'plain') : 'plain';
  });
}

const KIND_OF_SIGN: Readonly<Record<string, DiffLineKind | undefined>> = {
  '+': 'added',
  '-': 'removed',
  '@': 'hunk',
};
