import type { ProgramHost } from './program-host';
import { runProgram } from './run-program';

/** How long the start-up files of the person's shell may take. Some of them check for updates over the network. */
const SHELL_SECONDS = 10;
/** Marks the line with the PATH, because those files may print other text before and after it. */
const MARK = 'velmora-path:';

/**
 * On macOS, a program that is opened from the Finder has a PATH with only the system's own folders. The agent's
 * commands and git's hooks would not find node, git-lfs and other programs that the person has installed. So this
 * reads the PATH from the person's own shell. Returns false if that failed.
 */
export async function takePersonsPath(host: ProgramHost): Promise<boolean> {
  const { platform, env } = host;
  // A program that is started from a terminal inherits the PATH of its shell.
  if (platform !== 'darwin' || env.TERM !== undefined) return true;
  const command = `echo ${MARK}; /usr/bin/printenv PATH`;
  const shell = await runProgram(host, env.SHELL || '/bin/zsh', ['-ilc', command], SHELL_SECONDS);
  // The exit code is ignored, because a process that the start-up files left running may keep the output open.
  const path = new RegExp(`^${MARK}\n(.+)$`, 'm').exec(shell.stdout.toString())?.[1];
  if (path) env.PATH = path;
  else console.warn("The PATH of the person's shell was not found.", shell.stderr);
  return path !== undefined;
}
