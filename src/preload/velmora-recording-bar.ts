/*
 * Gives the recording bar page its two links to the main process: what to show comes in through a
 * checked reader, and a stop request goes out.
 */
import type { BridgeWire } from '../shared/bridge-wire';
import { recordingBarShownOf } from '../shared/recording-bar-shown';
import { RECORDING_BAR_CHANNELS } from '../shared/recording-channels';
import type { VelmoraRecordingBar } from '../shared/velmora-recording-bar';
import { listen } from './listen';

export function exposeVelmoraRecordingBar(wire: BridgeWire): void {
  wire.expose('velmoraRecordingBar', createVelmoraRecordingBar(wire));
}

export function createVelmoraRecordingBar(wire: BridgeWire): VelmoraRecordingBar {
  return {
    // `recordingBarShownOf` may return `null`, which becomes `undefined`, the sign for a value
    // without the expected form.
    onShow: (listener) =>
      listen(wire, RECORDING_BAR_CHANNELS.show, (value) => recordingBarShownOf(value) ?? undefined, listener),
    stop: () => wire.tell(RECORDING_BAR_CHANNELS.stop),
  };
}
