import { spawn } from 'node:child_process';
import { expect, it } from 'vitest';
import { followProgram } from '../programs/follow-program';
import { temporaryFolder } from '../testing/temporary-folder';
import { commitFolder, createTestHost, pidsIn, stillRunning } from '../testing/test-host';
import { testPlace } from '../testing/test-place';
import { testWslProgram } from '../testing/test-wsl';
import { wslCommands } from './wsl-commands';
import { createWslDistributions } from './wsl-distributions';
import { wslGroupLine } from './wsl-group-line';

it('only lists distributions on Windows, and none without wsl.exe', async () => {
  const list = (platform: string, program: string) =>
    createWslDistributions({ host: createTestHost({ platform }), program }).list();
  expect(await list('win32', testWslProgram())).toEqual(['Ubuntu', '測試']);
  expect(await list('linux', testWslProgram())).toEqual([]);
  expect(await list('win32', '/no/wsl.exe')).toEqual([]);
});

// `link/a` looks harmless itself, but the link leads to `dot.`, and Windows cannot open a name
// that ends in a dot. As the files need not exist, a missing one is not the reason for the
// refusal.
it.each(['space /a', 'ab:c', 'a\\..\\..\\b', 'what?', 'link/a'])(
  'refuses %j, which Windows cannot open',
  async (path) => {
    const place = testPlace(temporaryFolder({ 'dot./a': '', link: { linkTo: 'dot.' } }), 'in WSL');
    expect(await place.resolveInside(path, { mustExist: false })).toEqual({
      ok: false,
      reason: 'unreachable_name',
    });
  },
);

// The first case splits the line over two pieces and repeats it later: only the first line is
// removed, and 42 stays the id. A first line without a usable id is removed too, and text without
// a line feed is held back.
it.each([
  [['VELMORA_WSL_GR', 'OUP 42\nfirst', '\nVELMORA_WSL_GROUP 7\n'], 'first\nVELMORA_WSL_GROUP 7\n', '42'],
  [['a warning\nrest'], 'rest', null],
  [['VELMORA_WSL_GROUP 1\n'], '', null],
  [['no line feed'], '', null],
])("removes the line with the group's id from %j", async (pieces, passed, groupId) => {
  const line = wslGroupLine();
  expect(pieces.map((piece) => line.take(Buffer.from(piece))).join('')).toBe(passed);
  // A settled id wins the race because it comes first. A pending one loses to null, so the test
  // does not hang.
  expect(await Promise.race([line.groupId, Promise.resolve(null)])).toBe(groupId);
});

it('stops a program whose group id was not read yet', async () => {
  const root = commitFolder(temporaryFolder());
  // `exec` replaces the shell but keeps its process id, so the id written to `pids` is that of
  // `sleep`.
  const args = ['-c', 'alias.wait=!echo $$ > pids; exec sleep 600', 'wait'];
  let letRead = () => {};
  const host = createTestHost({
    spawn(program, its, options) {
      const child = spawn(program, its, options);
      if (!its.includes('wait')) return child;
      // Paused output keeps the line with the group id unread until `letRead` is called.
      child.stdout?.pause();
      letRead = () => child.stdout?.resume();
      return child;
    },
  });
  const started = testPlace(root, 'in WSL', host).commands.gitCommand(args, root, {}, { asGroup: true });
  const git = followProgram(host, started, { stdout: () => {}, stderr: () => {} });
  const pids = await pidsIn(root);
  // The stop comes before the id can be read, so it has to take effect once the id arrives.
  git.stop();
  letRead();
  await expect.poll(() => stillRunning(pids)).toEqual([]);
});

it("starts the system's wsl.exe, and passes git's variables only by name", () => {
  const host = createTestHost({
    platform: 'win32',
    env: { SystemRoot: 'D:\\Win', WSLENV: 'MINE/p:SECRET/w' },
  });
  const { program, args, options } = wslCommands({ host }, 'Ubuntu').gitCommand(
    ['push'],
    '/app',
    { SECRET: 't0ken' },
    { asGroup: false },
  );
  expect(program).toBe('D:\\Win\\System32\\wsl.exe');
  // The entry `SECRET/w` is replaced by the bare name, while the user's own `MINE/p` stays as it
  // was.
  expect(options).toMatchObject({
    detached: false,
    windowsHide: true,
    env: { SECRET: 't0ken', WSLENV: 'MINE/p:SECRET' },
  });
  expect(args.join(' ')).not.toContain('t0ken');
});
