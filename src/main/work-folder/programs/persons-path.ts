import type { ProgramHost } from './program-host';
import { runProgram } from './run-program';

/** What a person's settings for their shell may take. Some of them ask the network for news. */
const SHELL_SECONDS = 10;
/** Those settings may print a greeting, before and after. */
const MARK = 'velmora-path:';

/**
 * macOS gives a program that is opened from the Finder a PATH with the system's own folders alone. The agent's commands
 * and git's hooks would not find node, git-lfs and whatever else the person has installed, so their own shell is asked.
 * Returns false if it did not tell.
 */
export async function takePersonsPath(host: ProgramHost): Promise<boolean> {
  const { platform, env } = host;
  // A terminal has handed on the PATH of its shell.
  if (platform !== 'darwin' || env.TERM !== undefined) return true;
  const command = `echo ${MARK}; /usr/bin/printenv PATH`;
  const shell = await runProgram(host, env.SHELL || '/bin/zsh', ['-ilc', command], SHELL_SECONDS);
  // The exit code does not count: what the settings left running may hold the output open.
  const path = new RegExp(`^${MARK}\n(.+)$`, 'm').exec(shell.stdout.toString())?.[1];
  if (path) env.PATH = path;
  else console.warn("The PATH of the person's shell was not found.", shell.stderr);
  return path !== undefined;
}
