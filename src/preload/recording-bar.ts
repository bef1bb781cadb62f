/*
 * Exposes the recording bar's bridge to its page through Electron's wire.
 */
import { electronWire } from './electron-wire';
import { exposeVelmoraRecordingBar } from './velmora-recording-bar';

exposeVelmoraRecordingBar(electronWire);
