import { runProgram } from '../programs/run-program';
import { type WslExec, wslProgramOf } from './wsl-runner';

export interface WslDistributions {
  /** Returns the distributions. Empty on all systems except Windows, and if WSL is not installed. */
  list(): Promise<string[]>;
}

const LIST_SECONDS = 15;

export function createWslDistributions(exec: WslExec): WslDistributions {
  return {
    async list() {
      if (exec.host.platform !== 'win32') return [];
      const { exitCode, stdout } = await runProgram(
        exec.host,
        wslProgramOf(exec),
        ['--list', '--quiet'],
        LIST_SECONDS,
      );
      if (exitCode !== 0) return [];
      // `wsl.exe` writes its own messages in UTF-16, unless the person has set WSL_UTF8.
      return stdout
        .toString(stdout.includes(0) ? 'utf16le' : 'utf8')
        .split('\n')
        .map((line) => line.trim())
        .filter((name) => name !== '');
    },
  };
}
