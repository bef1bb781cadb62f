import { startInPage } from './stand-in/start-in-page';
import { exposeVelmoraDesktop } from './velmora-desktop';
import { exposeVelmoraRecorder } from './velmora-recorder';
import { exposeVelmoraRecordingBar } from './velmora-recording-bar';

/** Contains every bridge script by its name, because the stand-in runs this one file in all pages. */
startInPage({
  index: exposeVelmoraDesktop,
  recorder: exposeVelmoraRecorder,
  'recording-bar': exposeVelmoraRecordingBar,
});
