import { spawn } from 'node:child_process';
import { computerFolderPlace } from '../places/computer-folder-place';
import { followProgram } from '../programs/follow-program';
import { createProgramHost } from '../programs/program-host';
import { wslFolderPlace } from '../wsl/wsl-folder-place';

/*
 * A program of its own, which a test kills while its command runs. Its arguments are the folder, the command, the
 * platform that it takes this computer for, and a distribution's name and `wsl.exe` if the command runs there.
 */
const [root = '', command = '', platform = '', distribution, wslProgram] = process.argv.slice(2);

const host = createProgramHost({
  platform,
  spawn: (program, args, options) => spawn(program === '/bin/zsh' ? '/bin/sh' : program, args, options),
});
const place =
  distribution === undefined
    ? computerFolderPlace({ root, host })
    : wslFolderPlace({
        distribution,
        root,
        exec: { host, program: wslProgram },
        fileSystemPath: (path) => path,
      });
followProgram(host, place.commands.shellCommand(command, root), { stdout: () => {}, stderr: () => {} });
// Keeps this program running after the command has ended.
setInterval(() => {}, 60_000);
