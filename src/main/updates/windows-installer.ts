/*
 * What the program and its Windows installer agree on. The installer's side is `installer/windows/velmora.nsi`; the names
 * and numbers there are the same.
 */

/** Windows shows notifications of a program whose shortcut in the Start menu has the same id. */
export const PROGRAM_ID = 'app.velmora.desktop';

/** Exit codes of a prepare. */
export const PREPARED = 20;
/** The program lies in a folder that this person cannot write. */
export const ALL_USERS = 21;

/** Held in the program's folder while an Update Switch runs. */
export const UPDATE_SWITCH_MARK = 'update-switch.running';
/** Asks the running Update Switch to open the program once the new build is in place. */
export const REOPEN_REQUEST = 'update-switch.reopen';

/** Puts the new build beside the running program, without a window. */
export const PREPARE_ARGUMENTS = ['--prepare-update', '/S'];

/** Waits for the program's end and puts the prepared build in its place. */
export const switchArguments = (processId: number, reopen: boolean) => [
  '--switch-update',
  `--wait-pid=${processId}`,
  ...(reopen ? ['--reopen'] : []),
];
