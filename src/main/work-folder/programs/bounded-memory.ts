/**
 * Enough for the largest repositories. The settings of any repository can name an endless file, such as `/dev/zero`,
 * and git would read all of it into memory.
 */
const MOST_KILOBYTES = 512 * 1024;

const BOUND = 'ulimit -d "$1" 2>/dev/null; shift; exec "$@"';
/** Checks each second how much memory the program uses. Its process id is that of the shell. */
const WATCH =
  '(while sleep 1 && size=$(ps -o rss= -p $$); do [ "$size" -le "$1" ] || kill -KILL $$; done) >/dev/null 2>&1 & shift; exec "$@"';

/**
 * Returns the command that runs another one with limited memory. macOS accepts such a limit, but does not enforce it.
 */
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
