import { signFile } from './sign-file.mjs';

/** `node sign.mjs FILE`: makensis calls it for the installer, and for the uninstaller inside it. */
signFile(process.argv[2], process.env.VELMORA_SIGN_COMMAND);
