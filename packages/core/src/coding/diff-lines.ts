/**
 * The kind of a line in a diff. Inside a hunk only the first character decides, because a removed line `-- note`
 * appears as `--- note`, which looks like the header line with the old file name.
 */
export type DiffLineKind = 'added' | 'removed' | 'hunk' | 'plain';

export function diffLineKinds(lines: readonly string[]): DiffLineKind[] {
  // The diff of a file that git does not track yet has no header, only added lines.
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
