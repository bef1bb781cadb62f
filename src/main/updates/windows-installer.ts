/*
 * The names and numbers that the program shares with its Windows installer, `installer/windows/velmora.nsi`. They
 * must be the same there.
 */

/** Windows only shows notifications of a program if a shortcut in the Start menu has the same id. */
export const PROGRAM_ID = 'app.velmora.desktop';

/** The installer's exit code after it has prepared an update. */
export const PREPARED = 20;
/**
 * The installer's exit code if the program is installed for all users. It then prepares nothing, and must run when the
 * program closes.
 */
export const ALL_USERS = 21;

/** A file that exists in the program's folder while an Update Switch runs. */
export const UPDATE_SWITCH_MARK = 'update-switch.running';
/** A file that asks the running Update Switch to open the program after the update. */
export const REOPEN_REQUEST = 'update-switch.reopen';

/** Copies the new build next to the running program, without showing a window. */
export const PREPARE_ARGUMENTS = ['--prepare-update', '/S'];

/** Waits until the program has ended and replaces it with the prepared build. */
export const switchArguments = (processId: number, reopen: boolean) => [
  '--switch-update',
  `--wait-pid=${processId}`,
  ...(reopen ? ['--reopen'] : []),
];
