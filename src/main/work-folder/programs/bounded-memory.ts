/**
 * Room for the largest repositories. The settings of a small one can name a file without end, such as `/dev/zero`, and
 * git reads it into its memory whole.
 */
const MOST_KILOBYTES = 512 * 1024;

const BOUND = 'ulimit -d "$1" 2>/dev/null; shift; exec "$@"';

/** The command that runs another one with a bound on its memory. Only Linux keeps to it. */
export const withBoundedMemory = (program: string, args: readonly string[]): [string, ...string[]] => [
  '/bin/sh',
  '-c',
  BOUND,
  'sh',
  String(MOST_KILOBYTES),
  program,
  ...args,
];
