/*
 * Lets the recorder page receive start and stop messages and send its chunks and its end back.
 * Each start message is answered with `{ ok }`, so the main process learns whether recording
 * began; the other messages to it expect no answer.
 */
import type { BridgeWire } from '../shared/bridge-wire';
import { recorderSettingsOf } from '../shared/recorder-settings';
import { RECORDER_CHANNELS } from '../shared/recording-channels';
import type { VelmoraRecorder } from '../shared/velmora-recorder';

export function exposeVelmoraRecorder(wire: BridgeWire): void {
  wire.expose('velmoraRecorder', createVelmoraRecorder(wire));
}

export function createVelmoraRecorder(wire: BridgeWire): VelmoraRecorder {
  type StartListener = Parameters<VelmoraRecorder['onStart']>[0];

  const started = async (value: unknown, listener: StartListener) => {
    const settings = recorderSettingsOf(value);
    try {
      // Unreadable settings give `false` without calling the listener. A listener that throws or
      // rejects also counts as not started.
      return settings !== null && (await listener(settings)).ok === true;
    } catch {
      return false;
    }
  };

  return {
    onStart(listener) {
      wire.on(RECORDER_CHANNELS.start, (value) => {
        void started(value, listener).then((ok) => wire.tell(RECORDER_CHANNELS.started, { ok }));
      });
    },
    onStop(listener) {
      wire.on(RECORDER_CHANNELS.stop, () => listener());
    },
    sendChunk: (bytes) => wire.tell(RECORDER_CHANNELS.chunk, bytes),
    ended: () => wire.tell(RECORDER_CHANNELS.ended),
  };
}
