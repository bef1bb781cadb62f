/*
 * Exposes the desktop bridge to the page through Electron's wire.
 */
import { electronWire } from './electron-wire';
import { exposeVelmoraDesktop } from './velmora-desktop';

exposeVelmoraDesktop(electronWire);
