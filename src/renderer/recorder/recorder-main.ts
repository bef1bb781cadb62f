import type { VelmoraRecorder } from '../../shared/velmora-recorder';
import { createRecorder } from './recorder';

const bridge = (globalThis as { velmoraRecorder?: VelmoraRecorder }).velmoraRecorder;

if (bridge) {
  const recorder = createRecorder({
    // The main process has already chosen the source for this request, so the person is not asked.
    capture: (options) => navigator.mediaDevices.getDisplayMedia(options),
    MediaRecorder: globalThis.MediaRecorder,
    bridge,
  });
  bridge.onStart(recorder.start);
  bridge.onStop(recorder.stop);
}
