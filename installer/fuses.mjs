import { flipFuses, FuseV1Options as Fuse, FuseVersion } from '@electron/fuses';

/** Switches inside Electron's program file, which cannot be changed once the file is signed. */
const FUSES = {
  // Any of these three would turn the program into a plain Node, which runs whatever it is handed with the program's rights.
  [Fuse.RunAsNode]: false,
  [Fuse.EnableNodeOptionsEnvironmentVariable]: false,
  [Fuse.EnableNodeCliInspectArguments]: false,

  // Only the archive that was packaged is run.
  [Fuse.OnlyLoadAppFromAsar]: true,
  [Fuse.EnableEmbeddedAsarIntegrityValidation]: true,

  // The pages have an origin of their own, and need nothing of `file:`.
  [Fuse.GrantFileProtocolExtraPrivileges]: false,

  // The following values are Electron's own defaults.
  [Fuse.EnableCookieEncryption]: false,
  [Fuse.LoadBrowserProcessSpecificV8Snapshot]: false,
  [Fuse.WasmTrapHandlers]: true,
};

/** Sets the fuses of an unpacked Electron. Fails when a newer Electron has one that is not named above. */
export async function setFuses(program, { arch, isSignedLater }) {
  await flipFuses(program, {
    version: FuseVersion.V1,
    strictlyRequireAllFuses: true,
    // A Mac with Apple's processor runs nothing whose signature no longer fits.
    resetAdHocDarwinSignature: process.platform === 'darwin' && arch === 'arm64' && !isSignedLater,
    ...FUSES,
  });
}
