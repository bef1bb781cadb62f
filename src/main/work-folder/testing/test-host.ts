import { execFileSync, spawn, type SpawnOptions, spawnSync } from 'node:child_process';
import { readFileSync, realpathSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished } from 'vitest';
import { createProgramHost, type ProgramHost } from '../programs/program-host';

/** With these variables, git reads neither the developer's settings nor a repository above the folders of the tests. */
export const TEST_ENV = {
  PATH: process.env.PATH,
  GIT_CEILING_DIRECTORIES: realpathSync(tmpdir()),
  GIT_CONFIG_NOSYSTEM: '1',
  GIT_AUTHOR_NAME: 'Test',
  GIT_AUTHOR_EMAIL: 'test@example.com',
  GIT_COMMITTER_NAME: 'Test',
  GIT_COMMITTER_EMAIL: 'test@example.com',
};

export interface TestHost extends ProgramHost {
  readonly started: { program: string; args: readonly string[]; options: SpawnOptions }[];
}

/**
 * This computer, with a record of the programs that are started on it. Programs that still run when the test ends are
 * killed.
 */
export function createTestHost(parts: Parameters<typeof createProgramHost>[0] = {}): TestHost {
  const started: TestHost['started'] = [];
  const host = createProgramHost({
    ...parts,
    env: { ...TEST_ENV, ...parts.env },
    spawn(program, args, options) {
      started.push({ program, args, options });
      const child = (parts.spawn ?? spawn)(program, args, options);
      onTestFinished(() => {
        if (!child.pid || child.exitCode !== null || child.signalCode !== null) return;
        try {
          process.kill(options.detached ? -child.pid : child.pid, 'SIGKILL');
        } catch {
          // The process has just ended, and Node has not reported it yet.
        }
      });
      return child;
    },
  });
  return { ...host, started };
}

export const git = (cwd: string, ...args: string[]) =>
  execFileSync('git', args, { cwd, env: TEST_ENV, encoding: 'utf8', stdio: 'pipe' }).trim();

/** All steps run in one shell, because starting a program from the large process of a test run takes much longer. */
const COMMIT_ALL = `
  git init --quiet --initial-branch=main
  git add -A
  git -c maintenance.auto=false commit --quiet --allow-empty -m 'A commit'
`;

/** Commits everything in the folder, and first creates a repository if there is none. */
export function commitFolder(folder: string): string {
  execFileSync('sh', ['-ec', COMMIT_ALL], { cwd: folder, env: TEST_ENV, stdio: 'pipe' });
  return folder;
}

/** Damages the repository: git can no longer read the content of this file, such as `main:folder/file`. */
export function removeObject(repository: string, file: string): void {
  const id = git(repository, 'rev-parse', file);
  rmSync(join(repository, '.git/objects', id.slice(0, 2), id.slice(2)));
}

/**
 * Waits until a command has written a line of process ids into the folder's file `pids`, and returns them. These
 * processes are killed when the test ends.
 */
export async function pidsIn(folder: string): Promise<string[]> {
  const read = () => readFileSync(join(folder, 'pids'), 'utf8');
  await expect.poll(read).toMatch(/\n$/);
  const pids = read().trim().split(' ');
  onTestFinished(() => {
    for (const pid of stillRunning(pids)) process.kill(Number(pid), 'SIGKILL');
  });
  return pids;
}

/**
 * Returns which of the processes are still running. A process that has ended, but whose parent has not noticed it
 * yet, does not count.
 */
export function stillRunning(pids: readonly string[]): string[] {
  const ps = spawnSync('ps', ['-o', 'pid=,stat=', '-p', pids.join()], { encoding: 'utf8' });
  // Otherwise a failure would look as if none of them were running.
  if (ps.error ?? ps.stderr) throw new Error(`ps has failed: ${ps.error?.message ?? ps.stderr}`);
  return pids.filter((pid) => new RegExp(`^ *${pid} +[^Z]`, 'm').test(ps.stdout));
}

/**
 * A shell that starts two child processes, one of them in its own group, writes all three ids for `pidsIn`, and
 * waits.
 */
export const THREE_PROCESSES = 'sleep 600 & a=$!; timeout 900 sleep 600 & echo $$ $a $! > pids; wait';
