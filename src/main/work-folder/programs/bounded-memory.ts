/**
 * Room for the largest repositories. The settings of a small one can name a file without end, such as `/dev/zero`, and
 * git reads it into its memory whole.
 */
const MOST_KILOBYTES = 512 * 1024;

const BOUND = 'ulimit -d "$1" 2>/dev/null; shift; exec "$@"';
/** Looks each second how much the program takes, whose process id is that of the shell. */
const WATCH =
  '(while sleep 1 && size=$(ps -o rss= -p $$); do [ "$size" -le "$1" ] || kill -KILL $$; done) >/dev/null 2>&1 & shift; exec "$@"';

/** The command that runs another one with a bound on its memory. macOS has such a bound, and does not keep to it. */
export const withBoundedMemory = (
  program: string,
  args: readonly string[],
  platform = 'linux',
): [string, ...string[]] => [
  '/bin/sh',
  '-c',
  platform === 'darwin' ? WATCH : BOUND,
  'sh',
  String(MOST_KILOBYTES),
  program,
  ...args,
];
