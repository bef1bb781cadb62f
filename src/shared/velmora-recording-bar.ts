import type { RecordingBarShown } from './recording-bar-shown';

/** What the Recording Bar's page finds as `velmoraRecordingBar`. */
export interface VelmoraRecordingBar {
  /** Answers the call that takes the listener off again. */
  onShow(listener: (shown: RecordingBarShown) => void): () => void;
  /** The person ends the recording. */
  stop(): void;
}
