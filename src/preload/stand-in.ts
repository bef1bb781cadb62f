import { startInPage } from './stand-in/start-in-page';
import { exposeVelmoraDesktop } from './velmora-desktop';
import { exposeVelmoraRecorder } from './velmora-recorder';
import { exposeVelmoraRecordingBar } from './velmora-recording-bar';

/** Every bridge script by its name: the stand-in puts this one file into all pages. */
startInPage({
  index: exposeVelmoraDesktop,
  recorder: exposeVelmoraRecorder,
  'recording-bar': exposeVelmoraRecordingBar,
});
