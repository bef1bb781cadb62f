import { spawn } from 'node:child_process';
import { dirname, isAbsolute, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const ROOT = dirname(dirname(fileURLToPath(import.meta.url)));

/**
 * Runs a command in the repository's folder. Its output goes to the screen, or into the result if `quiet`. A script of
 * Node.js can also send messages to `onMessage`.
 */
export function run(command, args, { env = {}, quiet = false, onMessage } = {}) {
  // On Windows, npm and the tools are scripts of its shell, which would split a path at a space.
  const shell = process.platform === 'win32' && command !== process.execPath;
  // A bare name stays unquoted: in quotes, its script would look for its own files in the current folder.
  const isQuoted = shell && isAbsolute(command);
  return new Promise((resolve) => {
    const child = spawn(isQuoted ? `"${command}"` : command, args, {
      cwd: ROOT,
      env: { ...process.env, ...env },
      stdio: [
        'ignore',
        quiet ? 'pipe' : 'inherit',
        quiet ? 'pipe' : 'inherit',
        ...(onMessage ? ['ipc'] : []),
      ],
      shell,
    });
    if (onMessage) child.on('message', onMessage);
    let output = '';
    child.stdout?.on('data', (data) => (output += data));
    child.stderr?.on('data', (data) => (output += data));
    child.on('error', (error) => resolve({ code: 127, output: String(error) }));
    child.on('close', (code, signal) => resolve({ code: code ?? 1, output, signal }));
  });
}

/** The command that runs npm and its first arguments: the script of the npm that started this run, if one did. */
export function npmCommand({ npm_execpath: script } = process.env) {
  return script?.endsWith('npm-cli.js') ? [process.execPath, script] : ['npm'];
}

/** Ends the run with a line that tells a person what to do. */
export function giveUp(words) {
  console.error(words);
  process.exit(1);
}

/** Runs a tool that the repository's own packages bring. */
export const tool = (name, args, options) => run(join(ROOT, 'node_modules', '.bin', name), args, options);
