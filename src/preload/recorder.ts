/*
 * Exposes the recorder bridge to its page through Electron's wire.
 */
import { electronWire } from './electron-wire';
import { exposeVelmoraRecorder } from './velmora-recorder';

exposeVelmoraRecorder(electronWire);
